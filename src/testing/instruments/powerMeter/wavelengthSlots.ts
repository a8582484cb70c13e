// The wavelengths of fiber testers, as their light sources and power meters know them.

import { FiberDeviceType } from '../../../core/constants'
import { CurrentDeviceInfo } from '../../../core/current'
import { CurrentProfile } from '../../../core/currentProfile'
import { getResolvedFiberDeviceType, isDeviceTypeMM, isMultimodeJob } from '../../../core/kinds'
import type { DeviceInfoModel, MACId_PMSetRef } from '../../../core/records'
import { Auto } from '../../../drivers/wavelengths'
import { strings } from '../../../i18n/strings'
import { formatString } from '../../../i18n/texts'

/**
 * Wavelengths in nanometres, as text, because they serve both as keys of the table below and as
 * values of choices. The automatic mode is a choice but not a slot.
 */
export type Slot = '850' | '1300' | '1310' | '1550'

/**
 * Holds names of fields, not their values. A caller looks up the value itself, as in
 * CurrentDeviceInfo[slots[slot].calibration], so one table serves whichever tester is connected.
 */
interface SlotFacts {
  /** Of the tester's constants. */
  responsivity: keyof DeviceInfoModel
  calibration: 'CALIBRATION_850' | 'CALIBRATION_1300' | 'CALIBRATION_1310' | 'CALIBRATION_1550'
  /** Of a tester's references. */
  power: keyof MACId_PMSetRef & `${string}_BasePower`
  /**
   * The pattern admits only keys with this ending, so the field of a power cannot be entered where
   * a time belongs.
   */
  time: keyof MACId_PMSetRef & `${string}_SetRefDateTime`
}

/**
 * `as const` keeps the exact field names, which gives lookups their precise types, while
 * `satisfies` makes the compiler refuse a table that lacks a wavelength.
 */
export const slots = {
  '850': {
    responsivity: 'Responisvity_MM_ShortWL',
    calibration: 'CALIBRATION_850',
    power: 'ShortWL_MM_BasePower',
    time: 'ShortWL_MM_SetRefDateTime',
  },
  '1300': {
    responsivity: 'Responisvity_MM_LongWL',
    calibration: 'CALIBRATION_1300',
    power: 'LongWL_MM_BasePower',
    time: 'LongWL_MM_SetRefDateTime',
  },
  '1310': {
    responsivity: 'Responisvity_SM_ShortWL',
    calibration: 'CALIBRATION_1310',
    power: 'ShortWL_SM_BasePower',
    time: 'ShortWL_SM_SetRefDateTime',
  },
  '1550': {
    responsivity: 'Responisvity_SM_LongWL',
    calibration: 'CALIBRATION_1550',
    power: 'LongWL_SM_BasePower',
    time: 'LongWL_SM_SetRefDateTime',
  },
} as const satisfies Record<Slot, SlotFacts>

/**
 * Asks for own keys only, so an inherited name such as 'toString' is no slot. A true answer also
 * narrows the type, which lets callers index the table.
 */
export const isSlot = (choice: string): choice is Slot => Object.hasOwn(slots, choice)

/** What the tester is most often used with. */
export const firstSlot = (): Slot => (isDeviceTypeMM() ? '850' : '1310')

export interface Choice {
  label: string
  value: string
}

/** An automotive tester has other wavelengths behind the same names. */
function multimodePair(): Choice[] {
  const { SHORT_WAVELENGTH_MM, LONG_WAVELENGTH_MM } = strings.LightSource_PowerMeter
  const [short, long] = getResolvedFiberDeviceType({
    deviceType: CurrentDeviceInfo.FiberDeviceType,
    profileType: CurrentProfile.ProfileType,
  })
  // Only the labels take the resolved numbers. The values stay '850' and '1300', so lookups by
  // slot work whatever the label says.
  return [
    { label: formatString(SHORT_WAVELENGTH_MM, short), value: '850' },
    { label: formatString(LONG_WAVELENGTH_MM, long), value: '1300' },
  ]
}

/** Also of MPO testers. */
export function singleModePair(): Choice[] {
  const { SHORT_WAVELENGTH_SM, LONG_WAVELENGTH_SM } = strings.LightSource_PowerMeter
  return [
    { label: SHORT_WAVELENGTH_SM, value: '1310' },
    { label: LONG_WAVELENGTH_SM, value: '1550' },
  ]
}

/**
 * A function, so the label is read from the strings at each call and not fixed when the module
 * loads.
 */
const auto = (): Choice => ({ label: strings.LightSource_PowerMeter.AUTO, value: Auto })

/** A light source has the wavelengths of its tester only. */
export const sourceChoices = (): Choice[] => [
  ...(isDeviceTypeMM() ? multimodePair() : singleModePair()),
  auto(),
]

/** A power meter sees all of them. */
export function meterChoices(): Choice[] {
  const { SHORT_WAVELENGTH, LONG_WAVELENGTH } = strings.LightSource_PowerMeter
  // The branches differ in labels alone; the values are the same. The list runs 850, 1300, Auto,
  // 1310, 1550.
  const multimode = isMultimodeJob(CurrentProfile)
    ? multimodePair()
    : [
        { label: SHORT_WAVELENGTH, value: '850' },
        { label: LONG_WAVELENGTH, value: '1300' },
      ]
  return [...multimode, auto(), ...singleModePair()]
}

/**
 * A choice missing from the list gives an empty text, such as '1300' among the choices of a
 * single-mode light source.
 */
export const labelOf = (choice: string, choices: readonly Choice[]): string =>
  choices.find(({ value }) => value === choice)?.label ?? ''

/** The two wavelengths that the automatic mode measures. */
export const autoColumns = (): string[] =>
  (CurrentDeviceInfo.FiberDeviceType === FiberDeviceType.SM
    ? singleModePair()
    : multimodePair()
  ).map(({ label }) => label)
