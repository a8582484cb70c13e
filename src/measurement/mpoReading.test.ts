import { expect, test } from 'vitest'
import { convertGenericWireInfo } from './mpoReading'

test('a notification becomes a dual-ended reading', () => {
  const deviceData = { SerialNumber: 'M1', calibrationDate: 5 }
  const reading = convertGenericWireInfo({
    main: {
      fiber_count: 1,
      temperature: 21,
      testDate: 1_700_000_000_000,
      waveLength: { long: { ADC_count: 7, op_amp_gain1: 8 }, short: { op_amp_gain2: 9 } },
      deviceData,
    },
    remote: { fiber_count: 1, waveLength: { short: { ADC_count: 6 } } },
    delay_count: 12,
    tia_gain: 13,
  })
  expect(reading).toMatchObject({
    adc_Count_LongWL: 7,
    opampgain1_LongWL: 8,
    opampgain2_ShortWL: 9,
    adc_CountF_ShortWL: 6,
    adc_CountF_LongWL: 0,
    delay: 12,
    TiaGain_Far: 13,
    temperature_Near: 21,
    temperature_Far: 0,
    timeStamp: 1_700_000_000_000,
    Near_Serial_Number: 'M1',
    Far_Serial_Number: undefined,
  })
  expect(convertGenericWireInfo(null)).toBeNull()
})
