import { expect, test } from 'vitest'
import type { JobDetails, Limits } from './jobScreens'
import { openHome, pressOk } from './screens'
import {
  automotive,
  copper,
  multimode,
  type Place,
  simulateTests,
  singleMode,
  type TestHub,
} from './testScreens'

interface Journey {
  place: Place
  locale?: string
  /** Which row of the job's details opens the editor, what is tapped there, and what they say then. */
  edits: [row: string, path: string, says: string][]
  isSwapped?: boolean
  lower: (limits: Limits) => Promise<void>
  lowered: string
  /** A limit that is opened after that, but not saved. */
  unsaved?: string
  results: object[]
}

const separate = 'Duplex Fiber in Separate Label ID'

const journeys: Journey[] = [
  {
    place: multimode,
    locale: 'de-DE',
    edits: [
      ['Connector', 'NORDEN > Optinor SC MM', 'Connector Optinor SC MM'],
      ['Configuration', 'Loopback', 'Configuration Loopback'],
      ['TestOption', `${separate} > Append -A/-B`, `Test option ${separate}`],
      [
        'Limit',
        'Application > IEEE 802.3 > 10GBASE-SR OM4 > Save',
        'Limit 10GBASE-SR 850 nm 2,9 dB 1300 nm - Length (OM4) 400 m',
      ],
      // The application allows it another length.
      [
        'Cable',
        'Generic MMF > MultiMode OM3 > OK > Save',
        'Limit 10GBASE-SR 850 nm 2,6 dB 1300 nm - Length (OM3) 300 m',
      ],
      ['Limit', 'Loss Budget > Save', 'Limit Loss Budget 850 nm 3 dB 1300 nm 3 dB'],
      [
        'Limit',
        'Certification > TIA > TIA-568.3-D > TIA-568.3-D MultiMode STD Grade OM3 > Back',
        'Limit TIA-568.3-D MultiMode STD Grade 850 nm 3 dB/km 1300 nm 1,5 dB/km',
      ],
    ],
    async lower(limits) {
      await limits.field('1300 nm').fill('0,25')
      await limits.field('No. of End Connector').fill('0')
      await limits.name.getByText('#TIA-568.3-D MultiMode STD Grade#').waitFor()
      await limits.leave()
    },
    lowered: 'Limit Edited #TIA-568.3-D MultiMode STD Grade# 850 nm 3 dB/km 1300 nm 0,25 dB/km',
    results: [
      {
        Id: 'R-01-A',
        F1Long_MR_TestDetail: { LossData: 0.29, Limit: 1.63, TestResult: 'Pass' },
        ProjectProfileDetail: {
          Cable: { Name: 'MultiMode OM3' },
          Connector: { Name: 'Optinor SC MM' },
          Configuration: 'LL',
        },
      },
      { Id: 'R-01-B', F2Long_RM_TestDetail: { LossData: 0.29, Limit: 1.63, TestResult: 'Pass' } },
      { Id: 'R-02-A', F1Long_MR_TestDetail: { LossData: 0.29, Limit: 0.02, TestResult: 'Fail' } },
      { Id: 'R-02-B', F2Long_RM_TestDetail: { LossData: 0.29, Limit: 0.02, TestResult: 'Fail' } },
    ],
  },
  {
    place: singleMode,
    edits: [
      ['Connector', 'Generic > SC/APC', 'Connector SC/APC'],
      ['Configuration', 'Dual Ended Bi-Direction', 'Configuration Dual Ended Bi-Direction'],
      ['TestOption', `${separate} > Sequential Label ID`, `Test option ${separate}`],
      ['Limit', 'Loss Budget > Save', 'Limit Loss Budget 1310 nm 3 dB 1550 nm 3 dB'],
      // It suits any cable.
      [
        'Cable',
        'Generic SMF > SingleMode OS1a',
        'Cable Generic SMF SingleMode OS1a n1=1.4670 n2=1.4680',
      ],
      [
        'Limit',
        'Certification > ISO/IEC > ISO/IEC 14763-3:2014 > ISO/IEC 14763-3 SingleMode REF Grade OS1a > Back',
        'Limit ISO/IEC 14763-3 SingleMode REF Grade 1310 nm 1 dB/km 1550 nm 1 dB/km',
      ],
      [
        'Limit',
        'Application > IEEE 802.3 > 10GBASE-LR OS1a > Save',
        'Limit 10GBASE-LR 1310 nm 6.2 dB 1550 nm - Length (OS1a) 10000 m',
      ],
    ],
    isSwapped: true,
    async lower(limits) {
      await limits.choose('Loss Budget')
      await limits.clear('1310 nm')
      await limits.field('1550 nm').fill('0.2')
      await limits.save()
    },
    lowered: 'Limit Loss Budget 1310 nm - 1550 nm 0.2 dB',
    results: [
      {
        Id: 'R-01',
        F1Short_MR_TestDetail: { LossData: 0.55, Limit: 6.2, TestResult: 'Pass' },
        F1Long_MR_TestDetail: { LossData: 0.47, Limit: '-', TestResult: 'Info' },
      },
      { Id: 'R-02', F2Short_RM_TestDetail: { LossData: 0.45, Limit: 6.2, TestResult: 'Pass' } },
      {
        Id: 'R-03',
        F1Short_MR_TestDetail: { LossData: 0.55, Limit: '-', TestResult: 'Info' },
        F1Long_MR_TestDetail: { LossData: 0.47, Limit: 0.2, TestResult: 'Fail' },
      },
      { Id: 'R-04', F2Long_RM_TestDetail: { LossData: 0.37, Limit: 0.2, TestResult: 'Fail' } },
    ],
  },
  {
    place: automotive,
    edits: [
      ['Connector', 'Generic > ST', 'Connector ST'],
      ['Configuration', 'Loopback', 'Configuration Loopback'],
      ['TestOption', 'Single Fiber', 'Test option Single Fiber'],
      [
        'Cable',
        'Generic MMF > MultiMode OM5 > OK > ISO/IEC > ISO/IEC 11801-1:2017 > ISO/IEC 11801-1 MultiMode STD Grade OM5 > Back',
        'Limit ISO/IEC 11801-1 MultiMode STD Grade 980 nm 3 dB/km 850 nm 1.5 dB/km',
      ],
      ['Limit', 'Loss Budget > Save', 'Limit Loss Budget 980 nm 3 dB 850 nm 3 dB'],
      [
        'Limit',
        'Application > IEEE 802.3 > 10GBASE-SR OM5 > Save',
        'Limit 10GBASE-SR 980 nm 2.9 dB 850 nm - Length (OM5) 400 m',
      ],
    ],
    // The link is too long for it, whatever it loses.
    async lower(limits) {
      await limits.choose('Application > IEEE 802.3 > 10GBASE-SR OM1 > OK')
      await limits.save()
    },
    lowered: 'Limit 10GBASE-SR 980 nm 2.4 dB 850 nm - Length (OM1) 33 m',
    unsaved: 'Application > IEEE 802.3 > 10GBASE-SR OM5',
    results: [
      { Id: 'R-01', F1Short_MR_TestDetail: { LossData: 0.87, Limit: 2.9, TestResult: 'Pass' } },
      { Id: 'R-02', F1Short_MR_TestDetail: { LossData: 0.87, Limit: 2.4, TestResult: 'Fail' } },
    ],
  },
  {
    place: copper,
    edits: [
      ['Cable', 'Generic > CAT 6 F/UTP (Shielded)', 'Cable Generic CAT 6 F/UTP'],
      ['TestOption', 'T568B', 'Pinout T568B'],
    ],
    async lower(limits) {
      await limits.field('Length (m) Enter a positive value').fill('30')
      await limits.save()
    },
    lowered: 'Limit Resistance (Ω) 25 Length (m) 30',
    results: [
      { Length: [100, 98.4, 101.6, 99], ProjectProfileDetail: { Limit: { Length: '120' } } },
      { Length: [100, 98.4, 101.6, 99], ProjectProfileDetail: { Limit: { Length: '30' } } },
    ],
  },
]

/** Once the editor has closed. */
const expectRow = (details: JobDetails, text: string) =>
  expect.poll(() => details.read()).toContain(text)

/** Tests a cable, saves its results and goes home. */
async function testCable(hub: TestHub, verdict: string, { place, isSwapped }: Journey) {
  if (place === copper) await hub.findCable('PASS', '100 m')
  const live = await hub.startAutoTest()
  if (isSwapped) await live.confirmSwap()
  await live.verdict.getByText(verdict, { exact: true }).waitFor()
  await live.save()
  await live.saved.waitFor()
  await live.goBack()
  await hub.goHome()
}

const title = '$place.job: through every editor to a pass, and by its limit alone to a fail'

test.each(journeys)(title, { timeout: 120_000 }, async journey => {
  const { place, locale, edits, lower, lowered, unsaved, results } = journey
  const home = await openHome({ viewport: { width: 360, height: 740 }, locale })
  const jobs = await home.openJobs()
  const details = await jobs.open(place.job)
  for (const [row, path, says] of edits) {
    if (row === 'Limit') await (await details.openLimits()).choose(path)
    else await details.choose(row, path)
    await expectRow(details, says)
  }
  await details.giveLabels('R-01', 'R-48')
  await expectRow(details, 'Label Scheme Simple R-01 – R-48')
  await jobs.goHome()

  const hub = await simulateTests(home, { ...place, isJobNew: false })
  if (place !== copper) await hub.setReference()
  await testCable(hub, 'Pass', journey)

  await home.openJobs()
  await jobs.open(place.job)
  await lower(await details.openLimits())
  await expectRow(details, lowered)
  if (unsaved) await (await details.openLimits()).choose(unsaved)
  await jobs.goHome()
  if (unsaved) await pressOk(home.app)
  await hub.open()
  await testCable(hub, 'Fail', journey)
  expect(await hub.readResults()).toMatchObject(results)
})
