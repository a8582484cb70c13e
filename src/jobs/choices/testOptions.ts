// How a job tests its cables, and which options go with that.
import { DeviceConfigurationType, TestOptionType } from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import { isCopperJob } from '../../core/kinds'
import type { ProjectProfileModel } from '../../core/records'
import { store } from '../../core/store'
import { stopInstruments } from '../../drivers/stopInstruments'
import { setupOfJob } from '../../measurement/setReference'
import { saveChoice } from './choices'

const { LL, DEUD, DEBD, SIMPLEX } = DeviceConfigurationType
const { SINGLEFIBER, DUPLEXFIBER_SAMEID, DUPLEXFIBER_SEPARATEID, CU_T568A, CU_T568B } =
  TestOptionType

const pair = [DUPLEXFIBER_SAMEID, DUPLEXFIBER_SEPARATEID] as const

/** The first one takes the place of what does not go with the configuration. */
const fiberOptions: Readonly<
  Record<DeviceConfigurationType, readonly [TestOptionType, ...TestOptionType[]]>
> = {
  [LL]: [SINGLEFIBER, ...pair],
  [DEUD]: pair,
  [DEBD]: pair,
  [SIMPLEX]: [SINGLEFIBER],
}

type Job = Readonly<ProjectProfileModel>

export const getTestOptions = ({
  ProfileType,
  Configuration,
}: Pick<Job, 'ProfileType' | 'Configuration'>): readonly TestOptionType[] =>
  isCopperJob({ ProfileType }) ? [CU_T568A, CU_T568B] : (fiberOptions[Configuration] ?? [])

export type TestOptionChoice = Pick<Job, 'TestOption' | 'TestOptionDetails'>

export const saveTestOption = (choice: TestOptionChoice): Promise<void> =>
  saveChoice(choice, {
    saved: 'Test option data saved in current profile and close sheet.',
    notSaved: 'Your Testoption value is not changed',
  })

/** Changes the set-up of the job's tests, with an option and a kind of reference that go with it. */
export async function saveConfiguration(Configuration: DeviceConfigurationType): Promise<void> {
  // It has time until the next test.
  void stopInstruments()
  const options = fiberOptions[Configuration]
  const isFitting = options.includes(CurrentProfile.TestOption)
  const TestOption = isFitting ? CurrentProfile.TestOption : options[0]
  await saveChoice(
    { Configuration, TestOption },
    {
      saved: 'Configurations update in current profile and go to profile details screen',
      notSaved: 'Your Configurations value is not changed',
    },
  )
  if (Configuration === SIMPLEX) return
  store.dispatch({ type: 'SET_SELECT_SETREFS', payload: setupOfJob({ Configuration }) })
}
