import { expect, test } from 'vitest'
import { openHome } from './screens'
import { multimode, simulateTests } from './testScreens'

/** As a spreadsheet writes it where numbers have a comma. */
const tableOf = (heading: string, ...rows: string[]) =>
  `\uFEFF${[heading.replaceAll(',', ';'), ...rows].join('\r\n')}\r\n`

test('a test follows the cable and the limit that its user has imported', async () => {
  const home = await openHome()
  const { app } = home
  const settings = await home.openSettings()
  await settings.choose('AutoSave', 'All')
  await settings.choose('Units', 'Feet')
  const masterData = await settings.openMasterData()

  const cables = await masterData.downloadTemplate()
  expect(cables.name).toBe('CableFiberDB.csv')
  const [cableHeading = ''] = cables.text.split('\n')
  const ownCable = tableOf(
    cableHeading,
    'House trunk;House brand;MMF;1,6;1,6;OM4;3;1',
    'Bad trunk;House brand;MMF;?;?;OM4;3;1',
  )
  await masterData.import('Fiber Connector', 'trunks.csv', ownCable)
  await masterData.alert.getByText('column mismatch').waitFor()
  await app.byTestId('errOkBtn').click()
  await masterData.import('Fiber Cable', 'trunks.csv', ownCable)
  await masterData.imported.getByText('trunks.csv: 1 of 2 rows added.').waitFor()
  await masterData.import(
    'Fiber Limit Certifications',
    'limits.csv',
    tableOf(
      'Limit Name,Standard,Type,End Adapter Loss,Adapter Loss,Splice Loss,Loss 850/1310,Loss 1300/1550,Category',
      'House limit;House;OM4;0,3;0,4;0,1;0,2;0,2;Strict',
      'House limit;House;OM 4;0,3;0,4;0,1;0,2;0,2;Strict',
    ),
  )
  await masterData.imported.getByText('limits.csv: 2 of 2 rows added.').waitFor()
  await app.byTestId('GradesWithoutCable').getByText('No cable has the grade OM 4.').waitFor()
  await masterData.goBack()
  await settings.close()

  const details = await (await home.openJobs()).open(multimode.job)
  await details.choose('Cable', 'House brand > House trunk')
  const limits = await details.openLimits()
  await limits.choose('Certification > House > Strict > House limit OM4')
  await limits.name.getByText('House limit').waitFor()
  await app.page.getByRole('button', { name: 'Home' }).click()

  const hub = await simulateTests(home, multimode)
  await hub.setReference('Loopback')
  const live = await hub.startAutoTest()
  await live.verdict.getByText('Fail').waitFor()
  await live.saved.getByText('A-0002').waitFor()
  await app.page.getByText('520.34', { exact: true }).waitFor()
  expect(await hub.readResults()).toMatchObject([
    {
      TestStatus: 'Fail',
      Length: 158.6,
      F1Short_MR_TestDetail: { LossData: 0.87, Limit: 0.63, TestResult: 'Fail' },
      F1Long_MR_TestDetail: { LossData: 0.59, Limit: 0.63, TestResult: 'Pass*' },
    },
  ])
})
