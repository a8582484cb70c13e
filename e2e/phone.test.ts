import { expect, test } from 'vitest'
import { Phone } from './phone'
import { Home } from './screens'
import { multimode, openTestHub } from './testScreens'

test('in the Android shell a result that is told as saved outlasts a cut of the power', async () => {
  const phone = new Phone()
  const hub = await openTestHub(multimode, { prepare: phone.prepare })
  await hub.setReference('Loopback')
  const live = await hub.startAutoTest()
  await live.verdict.waitFor()
  await live.save()
  await live.saved.getByText('A-0002').waitFor()
  phone.disk.cutPower({ areNamesKept: false })

  await hub.app.restart()
  const results = await new Home(hub.app).openResults()
  await results.rows.getByText('A-0001').waitFor()
  expect(phone.missing).toEqual([])
})
