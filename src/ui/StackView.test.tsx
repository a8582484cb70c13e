// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { type ComponentType, useEffect, useState } from 'react'
import { Provider } from 'react-redux'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CurrentSettingsInfo, setCurrentSettingsInfo } from '../core/current'
import { pause } from '../core/pause'
import { store } from '../core/store'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import {
  getActiveRouteName,
  hasRoute,
  navigationRef,
  StackActions,
  useFocusEffect,
  useIsFocused,
  useNavigation,
  useRoute,
} from './navigation'
import { Overlay, useBackButton } from './overlays'
import { type RouteTable, StackView } from './StackView'

/**
 * Merges the test's routes into the app's route types, so that `navigate` and `useRoute` accept
 * these names with their parameters. It has no effect at run time.
 */
declare module './navigation' {
  interface Routes {
    TestLive: undefined
    TestDetails: { id: number } | undefined
    TestSheet: undefined
    TestRemote: undefined
    TestSlow: undefined
  }
}

/**
 * What `Live` reports, in order. The tests compare it as a whole, so an extra or missing event
 * shows too.
 */
const heard: string[] = []
let draws = 0
/**
 * Set at each draw of `Live`, so that a test can change its state from outside, even while it is
 * covered.
 */
let tick: (step: number) => void
let phone: MemoryPlatform

/**
 * The screen whose life the tests follow: it has state, a timer, focus effects, a back handler and
 * an overlay, each of which a covered screen has to treat rightly.
 */
function Live() {
  const [count, setCount] = useState(0)
  const [draft, setDraft] = useState('')
  const isFocused = useIsFocused()
  draws++
  // Works from the old count, so steps made while nothing is drawn add up instead of replacing
  // each other.
  tick = step => setCount(old => old + step)
  useEffect(() => {
    const timer = setInterval(() => heard.push('alive'), 1000)
    return () => {
      heard.push('unmounted')
      clearInterval(timer)
    }
  }, [])
  useEffect(() => void heard.push(isFocused ? 'focused' : 'covered'), [isFocused])
  useFocusEffect(onFocus)
  // `push` returns the new length, which is at least 1, so the handler always claims the press.
  useBackButton(() => Boolean(heard.push('live handled back')))
  return (
    <>
      <output data-testid="count">{count}</output>
      <input data-testid="draft" value={draft} onChange={event => setDraft(event.target.value)} />
      <Overlay>
        <p data-testid="popup">Popup</p>
      </Overlay>
    </>
  )
}

/**
 * Stands outside `Live` and so is the same function at every draw; a hook that compares its
 * callback has no cause to run it again after each tick.
 */
function onFocus() {
  heard.push('focus effect')
  return () => void heard.push('blur effect')
}

/**
 * Reads the settings without subscribing to them. That it follows a change of language is the work
 * of the wrapper that `StackView` puts around each screen.
 */
function Details() {
  const { params } = useRoute<'TestDetails'>()
  const navigation = useNavigation<'TestDetails'>()
  return (
    <button
      type="button"
      lang={CurrentSettingsInfo.localization}
      data-testid="details"
      onClick={() => navigation.setParams({ id: 9 })}
    >
      {params?.id}
    </button>
  )
}

let isOnline = true

const entry = (Screen: ComponentType) => ({ load: async () => ({ default: Screen }) })
/**
 * `StackView` copies each entry when it mounts, so a screen loaded in one test has to be loaded
 * again in the next.
 */
const routes: RouteTable = {
  TestLive: entry(Live),
  TestDetails: entry(Details),
  TestSheet: { ...entry(() => <p data-testid="sheet">Sheet</p>), isTransparent: true },
  TestRemote: {
    async load() {
      if (!isOnline) throw new Error('Not loaded')
      return { default: () => <p>Remote</p> }
    },
  },
  TestSlow: {
    // Takes longer than the 10 ms of `go`, which lets a test look at the stack while the screen is
    // still loading.
    async load() {
      await pause(100)
      return { default: () => <p>Slow</p> }
    },
  },
}

/**
 * Climbs to the root, because the stack hides a whole scene and not the element itself. Only the
 * `hidden` attribute and an inline `display` count; style sheets are not consulted.
 */
const isSeen = (element: HTMLElement): boolean => {
  for (let node: HTMLElement | null = element; node; node = node.parentElement) {
    if (node.hidden || node.style.display === 'none') return false
  }
  return true
}
/**
 * Takes a step, then lets 10 ms of fake time pass inside `act`, so that loads which resolve at
 * once and the draws they cause are done before the test looks.
 */
const go = (step: () => void) =>
  act(async () => {
    step()
    await vi.advanceTimersByTimeAsync(10)
  })
const openRoutes = () => navigationRef.getRootState()?.routes.map(route => route.name)

beforeEach(async () => {
  // Must come before the first draw, or the interval of `Live` would run on the real clock.
  vi.useFakeTimers()
  phone = useMemoryPlatform()
  heard.length = 0
  const stack = <StackView routes={routes} initialRouteName="TestLive" />
  await go(() => void render(<Provider store={store}>{stack}</Provider>))
})
afterEach(() => {
  // Unmounts while the timers are still fake, so that `clearInterval` goes to the clock that made
  // the interval.
  cleanup()
  vi.useRealTimers()
})

test('a covered screen lives on without being drawn and shows what changed when it is back', async () => {
  fireEvent.change(screen.getByTestId('draft'), { target: { value: 'typed' } })
  await go(() => navigationRef.navigate('TestDetails', { id: 1 }))
  // The first two come from the opening in `beforeEach`, the last two from being covered.
  expect(heard).toEqual(['focused', 'focus effect', 'covered', 'blur effect'])
  await act(() => vi.advanceTimersByTimeAsync(10))
  expect(isSeen(screen.getByTestId('count'))).toBe(false)
  expect(isSeen(screen.getByTestId('popup'))).toBe(false)
  // A covered screen must not answer the back button, though its handler is still mounted.
  expect(phone.lifecycle.pressBack()).toBe(false)

  heard.length = 0
  draws = 0
  await go(() => tick(1))
  await go(() => tick(2))
  await act(() => vi.advanceTimersByTimeAsync(2000))
  expect(draws).toBe(0)
  // Two seconds hold two beats of the one-second timer: effects go on while draws stand still. The
  // exact match also rules out an unmount.
  expect(heard).toEqual(['alive', 'alive'])

  await go(() => navigationRef.goBack())
  // 0 + 1 + 2: both steps were kept while covered and show at the first draw after the return.
  expect(screen.getByTestId('count').textContent).toBe('3')
  expect(screen.getByTestId('draft')).toHaveProperty('value', 'typed')
  expect(isSeen(screen.getByTestId('popup'))).toBe(true)
  expect(phone.lifecycle.pressBack()).toBe(true)
  expect(heard).toContain('focus effect')
})

test('a screen that is back reads anew what is not its own, and has the focus where it was', async () => {
  await go(() => navigationRef.navigate('TestDetails', { id: 1 }))
  const button = screen.getByTestId('details')
  button.focus()
  // `navigate` would reuse the open `TestDetails`; only `push` lays a second one over it.
  await go(() => navigationRef.dispatch(StackActions.push('TestDetails', { id: 2 })))
  expect(document.activeElement?.contains(screen.getByText('2'))).toBe(true)

  await go(() => setCurrentSettingsInfo({ localization: 'CZECH' }))
  await go(() => navigationRef.goBack())
  // The element kept from before is asked, which shows that the scene was never built anew.
  expect(button.lang).toBe('CZECH')
  expect(document.activeElement).toBe(button)
  await go(() => setCurrentSettingsInfo({ localization: 'GERMAN' }))
  expect(button.lang).toBe('GERMAN')
})

test('what lies under a transparent screen stays in view and is drawn, but cannot be touched', async () => {
  await go(() => navigationRef.navigate('TestSheet'))
  await go(() => tick(5))
  const count = screen.getByTestId('count')
  expect(count.textContent).toBe('5')
  expect(isSeen(count)).toBe(true)
  // The sheet is transparent, so the lowest scene in view is still `TestLive` at index 0; being
  // below the active index 1 makes it inert but not hidden.
  expect(count.closest('[inert]')).not.toBeNull()
  expect(screen.getByTestId('sheet').closest('[inert]')).toBeNull()

  // An opaque screen at index 2 hides both scenes beneath it, the transparent one included.
  await go(() => navigationRef.navigate('TestDetails'))
  expect(isSeen(count)).toBe(false)
  expect(isSeen(screen.getByTestId('sheet'))).toBe(false)
})

test('a screen stays in view, but out of reach, until the next one is loaded', async () => {
  const count = screen.getByTestId('count')
  await go(() => navigationRef.navigate('TestSlow'))
  // Until its screen is loaded a route counts as transparent, so 10 ms into a load of 100 ms the
  // old screen is still seen.
  expect([isSeen(count), count.closest('[inert]') !== null]).toEqual([true, true])
  await act(() => vi.advanceTimersByTimeAsync(100))
  expect([isSeen(count), isSeen(screen.getByText('Slow'))]).toEqual([false, true])
})

test('a screen that cannot be loaded can be tried again, and the others live on', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  isOnline = false
  // The page appears within 10 ms, long before a slow load would bring it up, so it is the failure
  // that shows it.
  await go(() => navigationRef.navigate('TestRemote'))
  expect(screen.getByTestId('MissingPage')).toBeTruthy()
  await go(() => fireEvent.click(screen.getByTestId('LoadAgain')))
  expect(screen.getByTestId('MissingPage')).toBeTruthy()
  isOnline = true
  await go(() => fireEvent.click(screen.getByTestId('LoadAgain')))
  expect(screen.getByText('Remote')).toBeTruthy()
  expect(heard).not.toContain('unmounted')
})

test('navigate returns to an open route, push opens another with parameters of its own', async () => {
  await go(() => navigationRef.navigate('TestDetails', { id: 1 }))
  await go(() =>
    navigationRef.dispatch({ type: 'PUSH', payload: { name: 'TestDetails', params: { id: 2 } } }),
  )
  expect(screen.getAllByTestId('details').map(button => button.textContent)).toEqual(['1', '2'])

  // Sets the parameters of the second route alone; the first keeps its 1.
  await go(() => fireEvent.click(screen.getAllByTestId('details')[1]!))
  expect(screen.getAllByTestId('details').map(button => button.textContent)).toEqual(['1', '9'])

  // Closes both details, since the stack's router makes `navigate` go back to a route that is
  // open.
  await go(() => navigationRef.navigate('TestLive'))
  expect(openRoutes()).toEqual(['TestLive'])

  await go(() =>
    navigationRef.reset({ index: 0, routes: [{ name: 'TestDetails', params: { id: 4 } }] }),
  )
  expect(openRoutes()).toEqual(['TestDetails'])
  expect(screen.queryByTestId('count')).toBeNull()
  expect(getActiveRouteName()).toBe('TestDetails')
  // `TestSheet` is not open here: `hasRoute` asks whether the stack knows a name, not whether it
  // is on show.
  expect([hasRoute('TestSheet'), hasRoute('NewHomeScreen')]).toEqual([true, false])
})
