// @vitest-environment happy-dom
import { screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import type { InspectionRecord } from '../../storage/inspectionSets'
import { press, setUpPhone, show, textOf, wait } from '../../ui/testFrame'
import { FiberInspectionResult } from './FiberInspectionResult'

setUpPhone()

/**
 * Zone B passes whatever the overall verdict is, so a failed record is expected to show FAIL for
 * zone A and PASS for zone B.
 */
const judged = (overall: 'PASS' | 'FAIL' | 'INFO', more: InspectionRecord = {}) => ({
  verdict: { overall, zoneA: overall, zoneB: 'PASS' },
  ...more,
})
const texts = (testID: string) => screen.queryAllByTestId(testID).map(it => it.textContent)
/**
 * The labels of the badges, in the order of the page. They tell the verdicts apart where the text
 * holds only the names of the zones.
 */
const signsIn = (testID: string) =>
  [...screen.getByTestId(testID).querySelectorAll('[role=img]')].map(it =>
    it.getAttribute('aria-label'),
  )

test('each end face that was saved has its place, and the chosen one stays as long as it is there', () => {
  const first = judged('PASS', { fiber: { contactZoneFullyVisible: true } })
  const moved = judged('FAIL', { FiberNo: 1, FiberEnd: 1 })
  // The slots are written in the opposite order to the tabs, which shows that the order does not
  // come from the keys of the record.
  const both = { Data_2_1: judged('INFO'), Data_1_2: first }
  const draw = show(<FiberInspectionResult inspectionData={both} />)
  expect(texts('EndFaceTab')).toEqual(['Fiber 1End 2', 'Fiber 2End 1'])
  expect([textOf('InspectionVerdict'), signsIn('InspectionZones')]).toEqual([
    'Pass',
    ['PASS', 'PASS', 'INFO'],
  ])
  // The second tab is Data_2_1, whose overall verdict is INFO. Anything but PASS is shown as a
  // failure here, hence 'Fail' below. It has no contact zone either, so a third sign is missing.
  screen.getAllByTestId('EndFaceTab')[1]!.click()
  // A new object with the same records must not reset the choice.
  draw(<FiberInspectionResult inspectionData={{ ...both }} />)
  expect([textOf('InspectionVerdict'), signsIn('InspectionZones')]).toEqual([
    'Fail',
    ['FAIL', 'PASS'],
  ])
  // The chosen index 1 is gone, so the last end face that is left is shown. Its own FiberNo and
  // FiberEnd count for the label, not the slot 2_2.
  draw(<FiberInspectionResult inspectionData={{ Data_2_2: moved }} />)
  expect([texts('EndFaceTab'), textOf('InspectionVerdict')]).toEqual([['Fiber 1End 1'], 'Fail'])
  draw(<FiberInspectionResult inspectionData={{}} />)
  expect(screen.queryByTestId('FiberInspectionResult')).toBeNull()
})

test('the picture is cut to the end face, and what is drawn on it can be hidden', () => {
  // Used bare as the second circle: without a colour and dashes, both attributes are left out and
  // read as null.
  const ring = { centerPx: { x: 50, y: 40 }, radiusPx: 9, strokeWidthPx: 1 }
  const record = judged('PASS', {
    images: { original: { data: 'AAAA', width: 100, height: 80 } },
    display: { crop: { left: -5, top: 2, width: 60, height: 60, outsideFill: '#FF102030' } },
    overlays: [
      { ...ring, role: 'zoneA', color: '#CC1E90FF', dashed: true, dashOnPx: 0, dashOffPx: 4 },
      ring,
    ],
  })
  show(<FiberInspectionResult inspectionData={{ Data_1_1: record }} />)
  const picture = screen.getByTestId('InspectionImage')
  const read = (part: string, name: string) =>
    [...picture.querySelectorAll(part)].map(it => it.getAttribute(name))
  expect(read('svg', 'viewBox')).toEqual(['-5 2 60 60'])
  // The first pair of digits is the opacity: FF is 255 / 255 = 1.000, and 10, 20 and 30 are 16, 32
  // and 48. In the same way CC gives 204 / 255 = 0.800 for the ring.
  expect(read('rect', 'fill')).toEqual(['rgba(16, 32, 48, 1.000)'])
  expect(read('image', 'href')).toEqual(['data:image/jpeg;base64,AAAA'])
  expect(read('circle', 'stroke')).toEqual(['rgba(30, 144, 255, 0.800)', null])
  // A dash length of 0 counts as not given and becomes 6, while the gap of 4 is kept.
  expect(read('circle', 'stroke-dasharray')).toEqual(['6 4', null])
  // The button and the picture switch the same state, so one can undo the other.
  press('InspectionOverlay')
  expect(read('circle', 'r')).toEqual([])
  press('InspectionImage')
  expect(read('circle', 'r')).toEqual(['9', '9'])
})

test('the details say by what an end face was judged, and how much of what was found', async () => {
  const details = {
    standardLine: 'IEC 61300-3-35 Ed. 2, A.4',
    zoneTable: [
      { zone: 'A', criteria: 'defects: none', count: 1, result: 'FAIL' },
      { zone: 'A', criteria: 'scratches', count: 0, result: 'PASS' },
      { zone: 'B', count: 2, result: 'PASS' },
    ],
    additionalInfo: [{ zone: 'D', particle: '> 10 µm', count: 3 }],
  }
  show(<FiberInspectionResult inspectionData={{ Data_1_1: judged('FAIL', { details }) }} />)
  press('InspectionDetails')
  const rows = [...screen.getByTestId('ZoneTable').querySelectorAll('tbody tr')]
  // The cell with the zone spans both rows of A, so the second row begins with its criteria. The
  // row of B has no criteria and shows an empty cell.
  expect(rows.map(row => row.textContent)).toEqual(['Adefects: none1', 'scratches0', 'B2'])
  expect(signsIn('ZoneTable')).toEqual(['FAIL', 'PASS', 'PASS'])
  expect(textOf('ParticleTable')).toContain('D> 10 µm3')
  press('errOkBtn')
  await wait(0)
  expect(screen.queryByTestId('ZoneTable')).toBeNull()
})
