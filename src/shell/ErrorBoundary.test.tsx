// @vitest-environment happy-dom
import { fireEvent, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { LoggerManager } from '../core/logger'
import { phone, setUpPhone, show, wait } from '../ui/testFrame'
import { ErrorBoundary } from './ErrorBoundary'

setUpPhone()

class RequestFailure extends Error {
  override name = 'RequestFailure'
  headers = { authorization: 'token of the user' }
}

let failure: { reason: unknown } | null

function Home() {
  if (failure) throw failure.reason
  return <p>Home</p>
}

function crash(reason: unknown): void {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  failure = { reason }
  show(
    <ErrorBoundary>
      <Home />
    </ErrorBoundary>,
  )
  failure = null
}

const report = () => fireEvent.click(screen.getByRole('button'))

test('a crash is logged without what the failed request carried, reported once, and ends the app', async () => {
  const log = vi.spyOn(LoggerManager.prototype, 'Error').mockImplementation(() => {})
  crash(new RequestFailure('No answer'))
  expect(screen.getByTestId('CrashScreen').textContent).toContain('No answer')
  expect(document.activeElement).toBe(screen.getByTestId('CrashScreen'))
  const [, , , logged] = log.mock.calls[0]!
  expect(Object.keys(JSON.parse(String(logged)))).toEqual(['name', 'message', 'stack'])

  report()
  report()
  await wait(749)
  expect(phone.mail.letters).toHaveLength(1)
  expect(phone.mail.letters[0]).toMatchObject({ subject: 'App Crash Report' })
  expect(phone.mail.letters[0]!.body).toContain('Error Message:\nNo answer\n')
  expect([screen.queryByText('Home') !== null, phone.lifecycle.exits]).toEqual([true, 0])
  await wait(1)
  expect(phone.lifecycle.exits).toBe(1)
})

test('without a mail app the crash screen stays, and the report can be tried again', async () => {
  crash(undefined)
  phone.mail.outcome = false
  report()
  await wait(1000)
  expect(screen.getByRole('alert').textContent).toContain('Email app not found')
  expect(phone.lifecycle.exits).toBe(0)

  phone.mail.outcome = true
  report()
  await wait(1000)
  expect(phone.mail.letters.at(-1)!.body).toContain('Unknown error')
  expect(phone.lifecycle.exits).toBe(1)
})
