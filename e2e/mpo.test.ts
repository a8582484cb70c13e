import { expect, test } from 'vitest'
import { openHome, simulateTesters } from './screens'
import { withMpo } from './withMpo'

test('only an app with MPO switched on offers its testers', async () => {
  for (const [options, count] of [
    [undefined, 0],
    [withMpo, 1],
  ] as const) {
    const home = await openHome(options)
    await simulateTesters(home)
    const testers = await home.openTesters()
    await testers.screen.getByText('MM-demo-tester').waitFor()
    expect(await testers.screen.getByText('MPO-demo-tester').count()).toBe(count)
  }
})
