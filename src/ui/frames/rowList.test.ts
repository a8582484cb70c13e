import { beforeEach, describe, expect, test, vi } from 'vitest'
import { ToastService } from '../../core/toastService'
import { useMemoryPlatform } from '../../platform/standIns/memory'
import { IMAGE_CONSTANT } from '../images'
import { type RowAction, RowList, type RowTable } from './rowList'

interface Fruit {
  name: string
  isLocked?: boolean
}

const run = vi.fn<(fruits: readonly Fruit[]) => void>()
const action = (more: Partial<RowAction<Fruit>>): RowAction<Fruit> => ({
  label: () => 'Eat',
  icon: IMAGE_CONSTANT.Copy,
  run,
  ...more,
})
const fruits = ['Pear 10', 'apple', 'Pear 2', 'Apple', 'Fig'].map(name => ({ name }))

const listOf = (rows: Fruit[] | undefined, table: Partial<RowTable<Fruit>> = {}) =>
  new RowList<Fruit>(
    {
      keyOf: ({ name }) => name,
      nameOf: ({ name }) => name,
      load: async () => [],
      actions: [],
      log: { search: '', sort: '', select: '', notLoaded: '' },
      ...table,
    },
    rows,
  )
const names = (rows: readonly Fruit[]) => rows.map(({ name }) => name).join(', ')

beforeEach(() => {
  useMemoryPlatform()
  run.mockClear()
})

test.each([
  ['', false, 'apple, Apple, Fig, Pear 2, Pear 10'],
  ['', true, 'Pear 10, Pear 2, Fig, Apple, apple'],
  ['  ', false, 'apple, Apple, Fig, Pear 2, Pear 10'],
  ['PEAR', true, 'Pear 10, Pear 2'],
  ['ar 1', false, 'Pear 10'],
  ['pear  ', false, ''],
])('a search for %j, descending: %s, finds %j', (text, isDescending, found) => {
  const list = listOf(fruits)
  if (isDescending) list.turnOrder()
  list.search(text)
  expect(names(list.shown())).toBe(found)
})

describe('a list with orders and filters of its own', () => {
  const byLength = {
    label: 'Length',
    compare: (a: Fruit, b: Fruit) => a.name.length - b.name.length,
  }
  const asLoaded = { label: 'Age', compare: () => 0 }
  const filterOf = (part: string) => ({
    label: () => part,
    color: '',
    accepts: ({ name }: Fruit) => name.includes(part),
  })
  const [pears, apples] = [filterOf('Pear'), filterOf('pple')]
  const table = { orders: [asLoaded, byLength], filters: [pears, apples] }

  test('is sorted by the chosen one, which a turn reverses as a whole', () => {
    const onOrder = vi.fn()
    const list = listOf(fruits, { ...table, onOrder })
    expect(names(list.shown())).toBe('Pear 10, apple, Pear 2, Apple, Fig')
    list.turnOrder()
    expect(names(list.shown())).toBe('Fig, Apple, Pear 2, apple, Pear 10')
    list.orderBy(byLength)
    expect(names(list.shown())).toBe('Fig, apple, Apple, Pear 2, Pear 10')
    expect(onOrder.mock.calls).toEqual([[byLength]])
  })

  test.each([
    [[pears], 'Pear 10, Pear 2'],
    [[apples], 'apple, Apple'],
    [[pears, apples], 'Pear 10, apple, Pear 2, Apple, Fig'],
    [[pears, apples, pears], 'apple, Apple'],
  ])('shows what one filter accepts, and all with both', (presses, found) => {
    const list = listOf(fruits, table)
    for (const filter of presses) list.toggleFilter(filter)
    expect(names(list.shown())).toBe(found)
    list.showAll()
    expect(list.shown()).toHaveLength(5)
  })

  test('can start anew with each load that the user asks for, but goes on selecting', async () => {
    const list = listOf(fruits, { ...table, startsAnew: true, load: async () => fruits })
    const eat = action({ takes: 'several' })
    list.start(eat)
    list.toggleAll()
    list.turnOrder()
    const before = list.state.read()
    await list.update()
    expect(list.state.read()).toEqual(before)
    await list.refresh()
    expect(list.state.read()).toMatchObject({ action: eat, selected: [], isDescending: false })
  })
})

test('the menu has what this user may do, and an action that takes no rows runs at once', () => {
  const actions = [action({ isOffered: () => false }), action({}), action({ takes: 'several' })]
  const list = listOf(fruits, { actions })
  expect(list.offered()).toEqual(actions.slice(1))
  list.start(actions[1]!)
  list.start(actions[2]!)
  list.run()
  list.start(action({ takes: 'several', takesNone: true }))
  list.run()
  expect(run.mock.calls).toEqual([[[]], [[]]])
})

test('an action that is off, or that no row in sight allows, cannot be started', () => {
  const list = listOf(fruits)
  const offFigs = action({ takes: 'one', accepts: ({ name }) => name !== 'Fig' })
  const canStart = (text: string) => {
    list.search(text)
    const off = action({ isEnabled: () => false })
    const actions = [action({}), off, offFigs, { ...offFigs, takesNone: true }]
    return actions.map(found => list.canStart(found))
  }
  expect(canStart('')).toEqual([true, false, true, true])
  expect(canStart('fig')).toEqual([true, false, false, true])
  expect(canStart('plum')).toEqual([true, false, false, false])
})

describe('selecting rows', () => {
  const several = action({ takes: 'several', accepts: ({ name }) => name !== 'Fig' })

  test('for an action that takes one, another row takes its place', () => {
    const list = listOf(fruits)
    list.start(action({ takes: 'one' }))
    for (const fruit of fruits.slice(0, 2)) list.toggle(fruit)
    expect(names(list.selection())).toBe('apple')
    list.toggle(fruits[1]!)
    expect(list.readiness().isReady).toBe(false)
  })

  test('all at once leaves out what the action does not accept and what the search hides', () => {
    const list = listOf(fruits)
    list.start(several)
    list.toggle(fruits[4]!)
    list.search('p')
    list.toggleAll()
    expect(names(list.selection())).toBe('apple, Apple, Pear 2, Pear 10')
    expect(list.areAllSelected()).toBe(true)
    list.toggle(fruits[0]!)
    expect(list.areAllSelected()).toBe(false)
    list.search('fig')
    expect(list.areAllSelected()).toBe(false)
  })

  test('is not lost by a search, but nothing happens to those that it hides', () => {
    const list = listOf(fruits)
    list.start(several)
    list.toggle(fruits[0]!)
    list.search('apple')
    expect(list.readiness().isReady).toBe(false)
    list.toggleAll()
    list.run()
    expect(run.mock.calls).toEqual([[[fruits[1], fruits[3]]]])
    list.resume()
    list.search('')
    expect(names(list.selection())).toBe('Pear 10, apple, Apple')
  })

  test('gives them to the action in the order of the taps, without those that are gone', async () => {
    const list = listOf(fruits, { load: async () => fruits.slice(1) })
    list.start(several)
    for (const index of [2, 0, 1]) list.toggle(fruits[index]!)
    await list.load()
    list.run()
    list.run()
    expect(run.mock.calls).toEqual([[[fruits[2], fruits[1]]]])
    // They stay selected while the action asks about them.
    expect(names(list.selection())).toBe('Pear 2, apple')
    list.leave()
    expect(list.selection()).toEqual([])
  })

  test('that the user may not touch says so and goes on', () => {
    const show = vi.spyOn(ToastService, 'show').mockImplementation(() => {})
    const list = listOf([{ name: 'Fig', isLocked: true }])
    const isAllowed = (rows: readonly Fruit[]) => !rows.some(({ isLocked }) => isLocked)
    list.start(action({ takes: 'several', isAllowed }))
    list.toggleAll()
    list.run()
    expect(show.mock.calls).toEqual([[expect.stringMatching(/^You are not auth/), 'error', 2000]])
    expect([run.mock.calls, list.state.read().action]).toEqual([[], expect.anything()])
    show.mockRestore()
  })
})

test('of loads that overlap the last one counts; one that fails leaves the rows', async () => {
  const answers: ((rows: Fruit[]) => void)[] = []
  const load = vi.fn<() => Promise<Fruit[]>>()
  load.mockRejectedValueOnce(new Error('EIO'))
  load.mockImplementation(() => new Promise(resolve => answers.push(resolve)))
  const list = listOf(undefined, { load })
  await list.load()
  expect(list.state.read()).toMatchObject({ isMissing: true, rows: undefined })

  const loads = [list.load(), list.refresh()]
  answers[1]!([{ name: 'new' }])
  answers[0]!([{ name: 'old' }])
  await Promise.all(loads)
  expect(names(list.shown())).toBe('new')
  load.mockRejectedValueOnce(new Error('EIO'))
  await list.refresh()
  expect(names(list.shown())).toBe('new')
  expect(list.state.read()).toMatchObject({ isMissing: false, isRefreshing: false })
})
