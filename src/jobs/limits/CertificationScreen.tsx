/*
 * Starts the choice of a certification limit with the standards that findStandards returns for the
 * waiting cable. The chosen standard goes to CertificationListType together with that cable. Where
 * there is nothing to list, a waiting cable makes the screen name its grade and offer a loss
 * budget instead. Without a cable, ChooseScreen gets no such offer.
 */
import { CurrentProfile } from '../../core/currentProfile'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { ChooseScreen } from '../../ui/frames/ChooseScreen'
import { useNavigation, useRoute } from '../../ui/navigation'
import { useJobsOwn } from '../useJobsOwn'
import { type CableInWaiting, findStandards } from './certifications'
import { useCurrentLimit } from './useCurrentLimit'

declare module '../../ui/navigation' {
  interface Routes {
    Certification: CableInWaiting | undefined
  }
}

/** The standards that have limits for the cable. */
export default function CertificationScreen() {
  const navigation = useNavigation()
  // The route may be opened without params, as the list of limit kinds does, and then there is no
  // waiting cable.
  const pendingCable = useJobsOwn(useRoute<'Certification'>().params?.pendingCable)
  const present = useCurrent(() => CurrentProfile.Limit?.Standard)
  const texts = strings.Certification
  return (
    <ChooseScreen
      title={texts.CERTIFICATION}
      current={useCurrentLimit()}
      heading={texts.STANDARDLIMIT}
      load={() => findStandards(pendingCable)}
      none={
        pendingCable && {
          text: `${pendingCable.PerformanceGrade}: ${strings.SelectProjectAndProfile.NODATAAVAILABLE}`,
          action: {
            label: strings.LossBudget.LOSSBUDGET,
            // The cable goes along, because the loss budget is opened with it and would otherwise
            // be made for the job's present cable.
            onPress: () => navigation.navigate('LossBudget', { pendingCable }),
          },
        }
      }
      row={{
        text: standard => standard,
        isCurrent: standard => standard === present,
        leadsOn: true,
        testID: 'CertificationListStandardItem',
      }}
      onChoose={item => navigation.navigate('CertificationListType', { item, pendingCable })}
      log={{
        back: 'Moved from Certification screen to limit screen',
        home: 'Moved from Certification screen to home screen',
      }}
    />
  )
}
