import { useState } from 'react'
import { PreProdDeviceInfo } from '../core/preProduction'
import { ToastService, ToastTime } from '../core/toastService'
import { strings } from '../i18n/strings'
import { PopupModalComponent } from '../ui/PopupModalComponent'
import { disconnectDeviceUnderTest } from './deviceUnderTest'

/**
 * The way out of a screen of the bench: a device that is still connected is let go first, if the
 * operator agrees. `question` is drawn by the screen.
 */
export function useWayOut() {
  const [leave, setLeave] = useState<() => void>()
  const disconnect = async () => {
    const hasGone = await disconnectDeviceUnderTest()
    setLeave(undefined)
    if (hasGone) leave?.()
    else ToastService.show(strings.Toast.FAILEDTODEVICEDISCONNECT, 'error', ToastTime.LONG)
  }
  const question = leave && (
    <PopupModalComponent
      labelName={strings.Home_screen.ALERTTITLE}
      descriptionName={strings.Home_screen.ALERTDESCRIPTION}
      onpressOK={disconnect}
      onpressCancel={() => setLeave(undefined)}
    />
  )
  const goOut = (next: () => void) =>
    PreProdDeviceInfo.IsConnected ? setLeave(() => next) : next()
  return { goOut, question }
}
