import { useEffect } from 'react'
import { useLiveValue } from '../../core/liveValue'
import { logInfo } from '../../core/log'
import { store } from '../../core/store'
import { strings } from '../../i18n/strings'
import { useNavigation } from '../../ui/navigation'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { ResultCard } from './ResultCard'
import type { Station } from './station'
import { isComplete } from './steps'

interface StationProps {
  station: Station
}

/** The device has gone by itself: switched off, out of reach or out of charge. */
function LostDevice({ station }: StationProps) {
  const navigation = useNavigation()
  // The next screen need not tell once more.
  useEffect(() => void store.dispatch({ type: 'SET_DEVICE_DISCONNECT', payload: false }), [])
  const goHome = () => {
    logInfo('Moved from Set-Ref screen to Main Home screen')
    navigation.navigate('NewHomeScreen')
  }
  const dismiss = () => station.dismissLoss()
  return (
    <PopupModalComponent
      labelName={strings.SetReference.BLEDEVICELOST}
      descriptionName={strings.SetReference.BLEDEVICELOSTDIS}
      // What was measured can still be handed over, but only from here.
      onpressOK={isComplete(station) ? dismiss : goHome}
      onpressCancel={dismiss}
    />
  )
}

/** What the running step asks, or what became of the last one. */
export function StationPopups({ station }: StationProps) {
  const { question, notice, shown, verdicts, isLossTold } = useLiveValue(station.state)
  const verdict = shown && verdicts[shown]
  if (isLossTold === false) return <LostDevice station={station} />
  if (question) {
    return (
      <PopupModalComponent
        key={question.text}
        labelName={question.title}
        descriptionName={question.text}
        isVFLPopup={question.isYesOrNo}
        onpressOK={() => question.answer(true)}
        onpressCancel={question.isYesOrNo ? () => question.answer(false) : undefined}
      />
    )
  }
  if (notice) {
    const dismiss = () => station.dismissNotice()
    return (
      <PopupModalComponent
        labelName={notice.title}
        descriptionName={notice.text}
        onpressOK={notice.retry ?? dismiss}
        onpressCancel={notice.retry && dismiss}
      />
    )
  }
  if (!verdict?.card) return null
  return (
    <ResultCard
      card={verdict.card}
      isPassed={verdict.isPassed}
      onClose={() => station.dismissCard()}
    />
  )
}
