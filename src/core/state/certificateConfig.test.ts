import { expect, test } from 'vitest'
import {
  DEFAULT_CERTIFICATE_REPORT_CONFIG as DEFAULTS,
  normalizeCertificateReportConfig,
} from './certificateConfig'

test('a fetched configuration changes only what it holds in good form', () => {
  const standing = normalizeCertificateReportConfig({ qualityManagerName: ' A. Kumar ' })
  expect(standing).toEqual({ ...DEFAULTS, qualityManagerName: 'A. Kumar' })

  const [equipment] = DEFAULTS.testEquipmentDetails
  const fetched = {
    countryOfManufacture: '  ',
    relativeHumidity: 50,
    calibrationInterval: 'Yearly',
    unknown: 'x',
    testEquipmentDetails: [{ no: 7, model: 8, serialNumber: 123 }, null, { manufacturer: 'M' }],
  }
  expect(normalizeCertificateReportConfig(fetched, standing)).toEqual({
    ...standing,
    calibrationInterval: 'Yearly',
    testEquipmentDetails: [
      { ...equipment, no: '7', serialNumber: '123' },
      { ...equipment, manufacturer: 'M' },
    ],
  })
})
