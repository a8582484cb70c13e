/*
 * Maps service/characteristic paths to the bytes a simulated multimode tester gives when they are
 * read. Multi-byte numbers and text go through the packet encoders, while single bytes and short
 * lists stand as they are. The MPO script spreads this table and overrides some entries, so a
 * change here reaches it too.
 */
import { calibrationFrame } from '../packets/calibration'
import { deviceTypeFrame, encodeVersion } from '../packets/deviceInfo'
import { encode, float32, toCharacters, uint16, uint32 } from '../packets/frame'

const float = (value: number) => encode({ value: float32(0) }, { value })
/**
 * The default offset replaces only a missing argument, so an explicit NaN is encoded as NaN: 7752
 * has no usable offset, whereas 7753 has offset 0.5 with time 0.
 */
const calibration = (Calibration_Timestamp: number, Offset_Error = 0.5) =>
  calibrationFrame.encode({
    Reference_Power: -20,
    Offset_Error,
    Calibration_Timestamp,
    ADC_Count: 3000,
    Calibration_WaveLength: 0,
  })

/** For tests: what a current multimode tester answers to its reads. */
export const fiberAnswers: Record<string, number[]> = {
  '180A/2A29': encodeVersion('4.4.00'),
  '180A/2A28': encodeVersion('4.2.28'),
  '180A/2A27': encodeVersion('4.1.46'),
  '180A/2A25': toCharacters('M104\0\0'),
  '180A/7711': toCharacters('"MM-7"'),
  '180A/7703': encode({ value: uint32(0) }, { value: 40200 }),
  '180A/7704': float(3.2),
  '180A/7705': [14],
  '180A/7706': encode({ value: uint16(0) }, { value: 5120 }),
  '180A/7708': encode({ value: uint16(0) }, { value: 1024 }),
  '180A/7751': calibration(1_700_000_000),
  '180A/7752': calibration(1_710_000_000, Number.NaN),
  '180A/7753': calibration(0),
  '180A/7754': calibration(0),
  '180A/7721': float(0.25),
  '180A/7722': float(0.5),
  '180A/7723': float(0.75),
  '180A/7724': float(1),
  '180A/7730': [],
  '180A/770B': [0],
  '6600/6604': [0, 0],
  '8800/8820': deviceTypeFrame.encode({ type: 0 }),
  '8800/8822': [3, 1, 1],
  '180F/2A1A': [0],
}
