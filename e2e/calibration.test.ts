import { readFile } from 'node:fs/promises'
import { expect, test } from 'vitest'
import type { App } from './app'
import { readTexts } from './pdfTexts'
import { readReport } from './reportFiles'
import { openHome, pressOk, simulateTesters } from './screens'

async function calibrate(app: App, step: string): Promise<void> {
  await app.byTestId(`calibrate-${step}`).click()
  await pressOk(app)
  await app.byTestId(`mark-${step}`).getByRole('img', { name: 'Pass' }).waitFor()
}

test('a simulated tester is calibrated, from the settings to the report', async () => {
  const home = await openHome({ viewport: { width: 360, height: 560 } })
  const { app } = home
  await simulateTesters(home)
  const testers = await home.openTesters()
  await testers.connect('MM-demo-tester')
  await home.tester.getByText('MM-demo-tester').waitFor()
  await home.openSettings()
  await app.byTestId('FactoryMenu').click()
  await app.byTestId('generalModalTextInput1').fill('6284')
  await app.byTestId('generalOkBtn').click()
  await app.byTestId('tool-CalibrationScreen').click()
  await app.byTestId('LiveCount').getByText(/\d/).waitFor()

  await calibrate(app, 'dark')
  await app.byTestId('reference-850').fill('-20.92')
  await calibrate(app, '850')

  // It shows what would have to be scrolled, too.
  const downloading = app.page.waitForEvent('download')
  await app.byTestId('SavePicture').click()
  const picture = await readFile(await (await downloading).path())
  const size = await app.page.evaluate(
    async bytes => {
      const { width, height } = await createImageBitmap(new Blob([Uint8Array.from(bytes)]))
      return { width, height }
    },
    [...picture],
  )
  expect(size.width).toBe(720)
  expect(size.height).toBeGreaterThan(900)

  await app.byTestId('CalibrationReport').click()
  const [report] = await readTexts(await readReport(app, /^Calibration Details.*\.pdf$/))
  expect(report).toMatch(/DarkVoltage0\.142900\/-850-20\.92\d{5}1300.*SerialNumber:M10201/)
})
