import type { TesterKind } from '../../tester/testerKinds'
import { IMAGE_CONSTANT, type ImageSource } from '../../ui/images'

/** What the names of new devices hold; the first that fits decides. */
const marks: readonly (readonly [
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
  const found = marks.find(([mark]) => name.includes(mark))
  if (!found) return { family: 'copper', image: IMAGE_CONSTANT.MMIcon }
  const [, family, image] = found
  return { family, image }
}
