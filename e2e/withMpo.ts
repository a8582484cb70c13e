import { beforeAll, expect, inject } from 'vitest'

/** For `openApp` and `openHome`: the app with MPO switched on. */
export const withMpo = { address: inject('addressWithMpo') }

// It may still have to be built.
beforeAll(async () => {
  const answer = await fetch(withMpo.address)
  expect(answer.ok, await answer.text()).toBe(true)
}, 300_000)
