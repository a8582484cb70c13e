import { useState } from 'react'
import { strings } from '../i18n/strings'
import { PleaseWait } from '../ui/PleaseWait'
import { PopupModalComponent } from '../ui/PopupModalComponent'
import { resetApplication } from './resetApp'
import { SettingOption } from './SettingOption'

export function ResetAppRow() {
  const [stage, setStage] = useState<'idle' | 'asking' | 'running' | 'failed'>('idle')
  const texts = strings.MobileAppComponent
  const leave = () => setStage('idle')
  const reset = async () => {
    setStage('running')
    setStage((await resetApplication()) ? 'idle' : 'failed')
  }
  return (
    <>
      <SettingOption
        label={texts.RESETAPP}
        icon="ResetApp"
        callback={() => setStage('asking')}
        testId="ResetApp"
      />
      {stage === 'asking' && (
        <PopupModalComponent
          labelName={texts.RESETAPP}
          descriptionName={texts.RESETAPPDESCRIPTION}
          okButtonText={texts.RESET}
          onpressOK={() => void reset()}
          onpressCancel={leave}
          disableBackClose={false}
          onRequestClose={leave}
        />
      )}
      {stage === 'running' && <PleaseWait text={texts.RESETTING} />}
      {stage === 'failed' && (
        <PopupModalComponent
          labelName={texts.RESETAPP}
          descriptionName={texts.RESETFAILEDDESCRIPTION}
          okButtonText={texts.RETRY}
          onpressOK={() => void reset()}
          onpressCancel={leave}
        />
      )}
    </>
  )
}
