import { useState } from 'react'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { useNavigation } from '../../ui/navigation'
import type { LiveTest } from './liveTest'
import { isRunning } from './testRunFlow'
import { useUnsavedResult } from './unsavedResults'

type Way = 'back' | 'home'

/** The ways out of the test screen. None of them loses a result unasked. */
export function useLeaving(test: LiveTest) {
  const navigation = useNavigation()
  const [asked, setAsked] = useState<Way | null>(null)
  useUnsavedResult(test.outcome)

  const go = (way: Way) => {
    setAsked(null)
    // A second press must not leave the next screen too.
    if (!navigation.isFocused()) return
    if (way === 'back' && navigation.canGoBack()) navigation.goBack()
    else navigation.navigate('NewHomeScreen')
  }
  const leave = async (way: Way) => {
    // A save under way decides whether there is anything to ask.
    await test.outcome.settled()
    if (isRunning(test.state.read().run)) {
      const text = strings.Toast.AUTOTESTISINPROGRESSCANNOTNAVIGATE
      ToastService.show(text, 'warning', ToastTime.LONG)
    } else if (test.outcome.isUnsaved()) setAsked(way)
    else go(way)
  }
  return {
    goBack: () => void leave('back'),
    goHome: () => void leave('home'),
    question: asked && { leave: () => go(asked), stay: () => setAsked(null) },
  }
}
