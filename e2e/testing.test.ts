/*
 * Takes simulated testers through whole tests, from the reference to the saved file, and compares
 * what is on disk with fixed readings. The readings can be fixed because the hub makes the random
 * numbers nearly constant before a tester connects. Comparisons name just the fields that matter,
 * so a result may hold more than is listed. Labels are followed on two sides: on the screen as the
 * next one, and in the results as the one used.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { DeviceConfigurationType } from '../src/core/constants'
import { copper, multimode, openTestHub } from './testScreens'

/**
 * Without limits, as those belong to the job and the kind of test: whoever needs them adds them to
 * a copy.
 */
const loop = {
  short: { LossData: 0.87, TestResult: 'Pass' },
  long: { LossData: 0.59, TestResult: 'Pass' },
}
/** The fibers of a pair: what the tester receives, and what the far one does. */
const near = {
  short: { LossData: 0.43, TestResult: 'Pass' },
  long: { LossData: 0.3, TestResult: 'Pass' },
}
/**
 * Both wavelengths lose 0.1 more here than in the near fiber, so a result that mixed up the two
 * would not match.
 */
const far = {
  short: { LossData: 0.53, TestResult: 'Pass' },
  long: { LossData: 0.4, TestResult: 'Pass' },
}

test('a loop: from the set reference to a saved pass, with the next label waiting', async () => {
  const hub = await openTestHub(multimode)
  await hub.setReference('Loopback')
  const live = await hub.startAutoTest()
  await live.verdict.getByText('Pass').waitFor()
  await live.save()
  await live.saved.getByText('A-0002').waitFor()
  await live.goBack()
  await hub.nextLabel.getByText('A-0002').waitFor()
  expect(await hub.readResults()).toMatchObject([
    {
      Id: 'A-0001',
      TestStatus: 'Pass',
      Length: 170.02,
      F1Short_MR_TestDetail: { ...loop.short, Limit: 1.51 },
      F1Long_MR_TestDetail: { ...loop.long, Limit: 1.26 },
    },
  ])
})

// The labels go A-0001, A-0002, then A-0001 again. Counting on from the retest would give A-0002,
// which is taken, so A-0003 must come next.
test('after a retest the next cable gets the next free label, and used ones say how they did', async () => {
  const hub = await openTestHub(multimode)
  const { app } = hub
  await hub.setReference('Loopback')
  await hub.testCable('A-0002')
  await hub.testCable('A-0003')
  // A-0003 has no result yet, so there is nothing to tell about it. The same element appears once
  // a used label is chosen.
  expect(await app.byTestId('LastVerdict').count()).toBe(0)
  await app.byTestId('ChooseNextLabel').click()
  await app.byTestId('LabelRow').getByText('A-0001').click()
  await app.byTestId('LastVerdict').getByText('Pass').waitFor()
  await hub.testCable('A-0003')
  // Results are sorted by their time, so the retest comes last, and the first result of A-0001 is
  // still there beside it.
  expect((await hub.readResults()).map(({ Id }) => Id)).toEqual(['A-0001', 'A-0002', 'A-0001'])
})

test('both directions of a link, with swapped cables between them, give one result', async () => {
  const changes = { Configuration: DeviceConfigurationType.DEBD }
  const hub = await openTestHub({ ...multimode, changes })
  // No set-up is passed, since the job was already changed to this one before the tester
  // connected.
  await hub.setReference()
  const live = await hub.startAutoTest()
  // The first direction ends in a question about the cables. The verdict comes only after the
  // answer, and the readings of the second direction are those of the first with near and far
  // exchanged.
  await live.confirmSwap()
  await live.verdict.getByText('Pass').waitFor()
  await live.save()
  await live.saved.waitFor()
  expect(await hub.readResults()).toMatchObject([
    {
      Id: 'A-0001',
      TestStatus: 'Pass',
      F1Short_MR_TestDetail: far.short,
      F1Long_MR_TestDetail: far.long,
      F2Short_RM_TestDetail: near.short,
      F2Long_RM_TestDetail: near.long,
      F11Short_MR_TestDetail: near.short,
      F11Long_MR_TestDetail: near.long,
      F22Short_RM_TestDetail: far.short,
      F22Long_RM_TestDetail: far.long,
    },
  ])
})

test('a reference cord is saved under its own label, and the job stays at its own', async () => {
  const hub = await openTestHub(multimode)
  await hub.setReference('Loopback')
  const live = await hub.startCordTest()
  await live.verdict.getByText('Pass').waitFor()
  await live.save()
  await live.saved.waitFor()
  // The cord has used up no label of the job: the next cable is still A-0001, although a result
  // has been saved.
  await hub.app.byTestId('NextCable').getByText('A-0001').click()
  await hub.nextLabel.getByText('A-0001').waitFor()
  expect(await hub.readResults()).toMatchObject([
    {
      ID: expect.stringMatching(/TRC Test$/),
      Id: 'TRC_REF_CORD-01',
      TestStatus: 'Pass',
      F1Short_MR_TestDetail: { LossData: 0.05, TestResult: 'Pass', Limit: 0.1 },
      F1Long_MR_TestDetail: { LossData: 0.03, TestResult: 'Pass', Limit: 0.1 },
    },
  ])
})

/** Without scrolling. */
const isInSight = (button: Locator) =>
  button.evaluate(element => {
    // The middle of the button is what counts. A point outside the window yields null, which no
    // element contains, and something lying on top yields another element; an icon inside the
    // button still passes.
    const { x, y, width, height } = element.getBoundingClientRect()
    return element.contains(document.elementFromPoint(x + width / 2, y + height / 2))
  })

test('a shorted copper cable fails, also on a phone that lies sideways', async () => {
  const hub = await openTestHub(copper, { viewport: { width: 740, height: 360 } })
  // Moves the clock on in steps of 15 s until the card shows this fault, as the simulated tester
  // changes its cable by itself.
  await hub.findCable('FAIL: Short')
  const live = await hub.startAutoTest()
  await live.verdict.getByText('Fail').waitFor()
  // Looked at before any click, because Playwright scrolls a button into view when it clicks it,
  // which would hide a layout that is too tall.
  expect(await isInSight(hub.app.byTestId('TestSave'))).toBe(true)
  expect(await isInSight(hub.app.byTestId('TestStart'))).toBe(true)
  await live.save()
  await live.saved.getByText('A-0002').waitFor()
  expect(await hub.readResults()).toMatchObject([
    {
      Id: 'A-0001',
      TestStatus: 'Fail',
      isShort: true,
      Short_Data: [11, 11, 8, 11, 9, 9, 8, 9],
      Length: [25, 24, 25.6, 24.7],
    },
  ])
})
