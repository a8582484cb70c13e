import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import type { ReactNode } from 'react'
import { Provider } from 'react-redux'
import { afterEach, beforeEach, vi } from 'vitest'
import { store } from '../core/store'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/memory'
import { PhoneFrame } from './PhoneFrame'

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
