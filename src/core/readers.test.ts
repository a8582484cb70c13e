// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import * as current from './current'
import * as profile from './currentProfile'
import { useCurrent } from './readers'

afterEach(cleanup)

const setters = Object.entries({ ...current, ...profile }).filter(([name]) =>
  /^set[A-Z]/.test(name),
)

test.each(setters)('%s tells the widgets', (_, set) => {
  const read = vi.fn(() => 0)
  renderHook(() => useCurrent(read))
  read.mockClear()
  act(() => (set as (record: object) => void)({}))
  expect(read).toHaveBeenCalled()
})

const setName = (Name: string) =>
  act(() => current.setCurrentDeviceInfo({ ...current.CurrentDeviceInfo, Name }))

test.each<[string, () => unknown, number]>([
  ['one field', () => current.CurrentDeviceInfo.Name, 2],
  ['an object made for the answer', () => ({ name: current.CurrentDeviceInfo.Name }), 2],
  // Compared no deeper, it costs a drawing with each change, but never an endless loop.
  ['objects in such an object', () => [{ name: current.CurrentDeviceInfo.Name }], 4],
])('a widget that reads %s', (_, read, drawings) => {
  setName('NoX 1')
  const draw = vi.fn(() => useCurrent(read))
  renderHook(draw)
  act(() => current.setTRCInfo(current.TRCInfo))
  setName('NoX 1')
  setName('NoX 2')
  expect(draw).toHaveBeenCalledTimes(drawings)
})

test('a fiber that is reported changes the list, but copies no other fiber', () => {
  const [first, second] = [{ Delay: 1 }, { Delay: 2 }]
  current.setWiremapInfo(Object.assign([first], { flag: false }))
  const before = current.CurrentWireMapInfo as object[]
  current.editMPOWiremap(wiremap => {
    wiremap[2] = second
  })
  expect(before).toEqual(Object.assign([first], { flag: false }))
  const wiremap = current.CurrentWireMapInfo as object[]
  expect(wiremap).toEqual(Object.assign([first, undefined, second], { flag: false }))
  expect(wiremap[0]).toBe(before[0])
})
