// What the bench takes a new device for. A product's new name needs a row in each list.
import { CopperDeviceType } from '../../core/constants'
import type { BlePeripheral } from '../../platform/bleCentral'
import type { TesterKind } from '../../tester/testerKinds'
import { IMAGE_CONSTANT, type ImageSource } from '../../ui/images'

const copperMarks = ['ci', 'kstr', 'ombr', 'copper', 'dusvp']

/** Nothing but their names tells new devices apart. */
export function isCopperPeripheral({ advertising, name }: BlePeripheral): boolean {
  const text = (advertising.localName || name || '').toLowerCase()
  return copperMarks.some(mark => text.includes(mark))
}

/** The first mark that a name has decides. */
const copperTypes: readonly (readonly [mark: string, type: CopperDeviceType])[] = [
  ['cii', CopperDeviceType.COPPER_LITE_PLUS],
  ['kstr', CopperDeviceType.COPPER_LITE],
  ['ombr', CopperDeviceType.COPPER_LITE_PLUS],
  ['ci', CopperDeviceType.COPPER_LITE],
]

export const copperTypeOf = (name: string): CopperDeviceType | undefined =>
  copperTypes.find(([mark]) => name.toLowerCase().includes(mark))?.[1]

/** Which picture a device has; the first mark that its name holds decides. */
const looks: readonly (readonly [
  mark: string,
  family: TesterKind['family'],
  image: ImageSource,
])[] = [
  ['MM', 'fiber', IMAGE_CONSTANT.MMIcon],
  ['SM', 'fiber', IMAGE_CONSTANT.SMIcon],
  ['AT', 'fiber', IMAGE_CONSTANT.ATIcon],
  ['DUSVP', 'copper', IMAGE_CONSTANT.CUPOEIcon],
  ['C', 'copper', IMAGE_CONSTANT.CUIcon],
]

/** How a device is drawn in the list of the bench. */
export function lookOf(name: string): TesterKind {
  const found = looks.find(([mark]) => name.includes(mark))
  if (!found) return { family: 'copper', image: IMAGE_CONSTANT.MMIcon }
  const [, family, image] = found
  return { family, image }
}
