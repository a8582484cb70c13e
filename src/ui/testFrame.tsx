import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import type { ComponentType, ReactNode } from 'react'
import { Provider } from 'react-redux'
import { afterEach, beforeEach, vi } from 'vitest'
import { store } from '../core/store'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { PhoneFrame } from './PhoneFrame'
import { StackView } from './StackView'

export let phone: MemoryPlatform

/** Before and after each test of the file: a fresh phone, an empty store and a clock that stands still. */
export function setUpPhone(): void {
  beforeEach(() => {
    vi.useFakeTimers()
    phone = useMemoryPlatform()
    store.dispatch({ type: 'RESET_APP_STATE' })
  })
  afterEach(() => {
    cleanup()
    vi.useRealTimers()
  })
}

const framed = (content: ReactNode) => (
  <PhoneFrame>
    <Provider store={store}>{content}</Provider>
  </PhoneFrame>
)

/** Draws the content as the app would; the answer draws other content in its place. */
export function show(content: ReactNode): (next: ReactNode) => void {
  const { rerender } = render(framed(content))
  return next => rerender(framed(next))
}

export const press = (testID: string): void => {
  fireEvent.click(screen.getByTestId(testID))
}

export const textOf = (testID: string): string | null => screen.getByTestId(testID).textContent

export const wait = (milliseconds: number): Promise<void> =>
  act(async () => void (await vi.advanceTimersByTimeAsync(milliseconds)))

/** Lets files and the database answer, which know no clock. */
export const until = (check: () => unknown): Promise<void> =>
  vi.waitFor(async () => {
    await wait(0)
    check()
  })

/** Draws the only screen of an app. */
export async function showScreen(Screen: ComponentType): Promise<void> {
  const load = async () => ({ default: Screen })
  show(<StackView routes={{ NewHomeScreen: { load } }} initialRouteName="NewHomeScreen" />)
  await wait(0)
}
