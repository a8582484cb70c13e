import { byteList, type Field, mapped, toCharacters, toText } from './frame'

// Parts of the serial number that the fiber driver puts together.
export const MPODeviceType = { MPO: 'MPO' } as const
export const DeviceType = { SM: 'SM', MM: 'MM' } as const
export const ClientIdentification = { Nox: 'NoX', TRL: 'TRL' } as const

// Of the seven digits the first tells the kind of tester, the second the brand.
const singleMode = '1'
const mpo = '9'
const partnerBrand = '3'

/** "1000042" → "NoXSM-1000042" */
export function getDeviceSerialNumberFromBytes(bytes: readonly number[]): string {
  const text = toText(bytes)
  const { Nox, TRL } = ClientIdentification
  const isMpo = text[0] === mpo
  const client = isMpo ? MPODeviceType.MPO : text[1] === partnerBrand ? TRL : Nox
  const type = isMpo || text[0] === singleMode ? DeviceType.SM : DeviceType.MM
  return `${client}${type}-${text.trim()}`
}

export const serialNumber = (at: number): Field<string> =>
  mapped(byteList(at, 7), getDeviceSerialNumberFromBytes, text =>
    toCharacters(text.slice(text.indexOf('-') + 1)),
  )
