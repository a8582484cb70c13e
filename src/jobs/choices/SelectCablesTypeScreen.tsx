import { CurrentProfile } from '../../core/currentProfile'
import { isCopperJob } from '../../core/kinds'
import { useCurrent } from '../../core/readers'
import type { CabelModel } from '../../core/records'
import { strings } from '../../i18n/strings'
import { ChooseScreen } from '../../ui/frames/ChooseScreen'
import { useNavigation, useRoute } from '../../ui/navigation'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { returnToJob } from '../returnToJob'
import { useQuestionedChoice } from '../useJobsOwn'
import { findApplicationFor, findCables, isSameCable, needsOtherLimit } from './cables'
import { saveChoice } from './choices'

declare module '../../ui/navigation' {
  interface Routes {
    /** The maker whose cables are shown. */
    SelectCablesType: { item: string }
  }
}

/** The cables of one maker; a tap puts one into the current job. */
export default function SelectCablesTypeScreen() {
  const navigation = useNavigation()
  const { item: maker } = useRoute<'SelectCablesType'>().params
  const job = useCurrent(() => CurrentProfile)
  /** Waits for a limit that suits it. */
  const [pending, setPending] = useQuestionedChoice<CabelModel>()

  const saveProfileCable = async (Cable: CabelModel) => {
    await saveChoice(
      { Cable },
      {
        saved: 'Cables type update in current profile and go to profile details screen',
        notSaved: 'Your Cable value is not changed',
      },
    )
    returnToJob(navigation)
  }
  const updateProfileCable = (chosen: CabelModel) => {
    const cable = { ...chosen, CableId: '0' }
    if (!needsOtherLimit(CurrentProfile, cable)) return saveProfileCable(cable)
    setPending(cable)
  }
  const selectCompatibleLimit = (pendingCable: CabelModel) => {
    setPending()
    const application = findApplicationFor(CurrentProfile, pendingCable)
    if (application) navigation.navigate('AppNetworkCertification', { application, pendingCable })
    else navigation.navigate('Certification', { pendingCable })
  }
  const texts = strings.SelectCableType
  return (
    <ChooseScreen
      title={strings.Cables.CABLES}
      current={{ label: texts.CURRENTCABLE, value: job.Cable.Name }}
      heading={`${texts.SELECTCABLE} (${maker})`}
      load={() => findCables(maker)}
      notFoundText={strings.Connector.ERRRODETAILS}
      row={{
        text: ({ Name, Shielded }) =>
          isCopperJob({ ProfileType: job.ProfileType }) ? `${Name} (${Shielded})` : Name,
        isCurrent: cable => isSameCable(cable, job.Cable),
        testID: 'CableItemName',
      }}
      onChoose={updateProfileCable}
      failureText={strings.Alert.SOMETHINGWASWRONGYOURCABLEVALUEISNOTCHANGED}
      log={{
        back: 'Moved from select cables type screen to profile details screen',
        home: 'Moved from select cables type screen to home screen',
      }}
    >
      {pending && (
        <PopupModalComponent
          labelName={strings.ProfileDetailsScreen.ALERT}
          descriptionName={`The current ${job.Limit.Type} limit is not compatible with the selected ${pending.PerformanceGrade} cable. Select a compatible limit to continue.`}
          onpressOK={() => selectCompatibleLimit(pending)}
          onpressCancel={() => setPending()}
        />
      )}
    </ChooseScreen>
  )
}
