// Texts that are put together from others, or chosen by what a record holds.
import { Status, TestOptionType } from '../core/constants'
import { CurrentDeviceInfo } from '../core/current'
import { CurrentProfile } from '../core/currentProfile'
import { isCopperConfig } from '../core/kinds'
import type { CabelModel, DeviceInfoModel, ProjectProfileModel } from '../core/records'
import { strings } from './strings'

/** Fills "{0}", "{1}" …; a placeholder without a value stays. */
export const formatString = (template: string, ...values: unknown[]): string =>
  template.replace(/\{(\d+)\}/g, (placeholder, index: string) => {
    const value = values[Number(index)]
    return value === undefined ? placeholder : String(value)
  })

export const capitalize = (text = ''): string =>
  text.charAt(0).toUpperCase() + text.slice(1).toLowerCase()

/** A copper cable by its name and its pairs. */
export const describeCable = ({ Name, NoOfPairs: pairs }: CabelModel): string =>
  pairs ? `${Name} (${pairs} ${strings.ProfileDetailsScreen.PAIRS})` : Name

/** Asks whether a label may get one more result. */
export function askToRepeat(label: string): string {
  const { CURRENTLABEL, SAVETESTRESULT } = strings.home_Autotest
  return CURRENTLABEL + label + SAVETESTRESULT
}

/** A verdict in the user's language; "*" marks one that was close. */
export function describeStatus(status: Status | ''): string {
  const { PASS, PASS_BORDER, FAIL, FAIL_BORDER, INFO } = strings.TestResults
  const texts: Partial<Record<Status, string>> = {
    [Status.PASS]: PASS,
    [Status.PASS_BORDER]: PASS_BORDER,
    [Status.FAIL]: FAIL,
    [Status.FAIL_BORDER]: FAIL_BORDER,
    [Status.INFO]: INFO,
  }
  return (status && texts[status]) ?? status
}

/** Replaces every search text of the map in its order; later entries see earlier replacements. */
export const translateString = (text: string, replacements: Record<string, string>): string =>
  Object.entries(replacements).reduce(
    (result, [search, replacement]) => result.replaceAll(search, () => replacement),
    text,
  )

export function getTestOptionText(option: string): string {
  const texts: Record<string, string | undefined> = {
    [TestOptionType.SINGLEFIBER]: strings.TestOption.SINGLEF,
    [TestOptionType.DUPLEXFIBER_SAMEID]: strings.TestOption.DUPLEXFSAMEID,
    [TestOptionType.DUPLEXFIBER_SEPARATEID]: strings.TestOption.DUPLEXFSEPARATEID,
    [TestOptionType.CU_T568A]: strings.TestOption.CU_T568A,
    [TestOptionType.CU_T568B]: strings.TestOption.CU_T568B,
  }
  return texts[option] ?? option
}

/** Copper jobs have a pinout where fiber jobs have a test option. */
export function getTestOptionLabel(
  job: ProjectProfileModel | null = CurrentProfile,
  tester: DeviceInfoModel | null = CurrentDeviceInfo,
): string {
  const { COPPER_PINOUT, PINOUT, TESTOPTION } = strings.ProfileDetailsScreen
  return isCopperConfig(job, tester) ? (COPPER_PINOUT ?? PINOUT) : TESTOPTION
}

export function getPDFTestOptionHeader(
  job: ProjectProfileModel | null = CurrentProfile,
  tester: DeviceInfoModel | null = CurrentDeviceInfo,
): string {
  const { COPPER_PINOUT, PINOUT, TestOption } = strings.PDFHEADERS
  return isCopperConfig(job, tester) ? (COPPER_PINOUT ?? PINOUT) : TestOption
}
