import { useState } from 'react'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { useNavigation } from '../../ui/navigation'
import type { TestOutcome } from './testOutcome'
import { useUnsavedResult } from './unsavedResults'

type Way = 'back' | 'home'

interface LeavingOptions {
  /** Then nobody leaves. */
  isTesting?: () => boolean
  /** Where the ways lead, if not to the screen before and home. */
  ways?: Record<Way, () => void>
}

/** The ways out of a screen with a result. None of them loses it unasked. */
export function useLeaving(outcome: TestOutcome, { isTesting, ways }: LeavingOptions) {
  const navigation = useNavigation()
  const [asked, setAsked] = useState<Way | null>(null)
  useUnsavedResult(outcome)

  const go = (way: Way) => {
    setAsked(null)
    // A second press must not leave the next screen too.
    if (!navigation.isFocused()) return
    if (ways) ways[way]()
    else if (way === 'back' && navigation.canGoBack()) navigation.goBack()
    else navigation.navigate('NewHomeScreen')
  }
  const leave = async (way: Way) => {
    // A save under way decides whether there is anything to ask.
    await outcome.settled()
    if (isTesting?.()) {
      const text = strings.Toast.AUTOTESTISINPROGRESSCANNOTNAVIGATE
      ToastService.show(text, 'warning', ToastTime.LONG)
    } else if (outcome.isUnsaved()) setAsked(way)
    else go(way)
  }
  return {
    goBack: () => void leave('back'),
    goHome: () => void leave('home'),
    question: asked && { leave: () => go(asked), stay: () => setAsked(null) },
  }
}
