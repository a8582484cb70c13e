import { deviceTypeFrame, encodeVersion, fromHex } from '../packets/deviceInfo'
import { toCharacters } from '../packets/frame'

/** The unique id as it is sent. */
export const scrambledId = '0F1E2D3C4B5A6978'

/** For tests: what a copper tester that knows PoE answers to its reads. */
export const copperAnswers: Record<string, number[]> = {
  '180A/2A29': encodeVersion('2.7.00'),
  '180A/2A27': encodeVersion('1.0.17'),
  '180A/2A25': toCharacters('C300'),
  '180A/7711': toCharacters('Tavik 3\0\0'),
  '180A/7732': fromHex(scrambledId),
  '180A/7751': [24, 6],
  '8800/8820': deviceTypeFrame.encode({ type: 5 }),
  '180F/2A1A': [0],
}
