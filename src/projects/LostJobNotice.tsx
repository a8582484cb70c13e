import { useState } from 'react'
import { LogCategory } from '../core/constants'
import { CurrentProfile } from '../core/currentProfile'
import { useLiveValue } from '../core/liveValue'
import { logError } from '../core/log'
import { useCurrent } from '../core/readers'
import { strings } from '../i18n/strings'
import { formatString } from '../i18n/texts'
import { PopupModalComponent } from '../ui/PopupModalComponent'
import { bringBackLostJob, leaveLostJob, lostJob } from './lostJob'

/** Says that a job cannot be opened and which one gets the tests instead, and offers to restore it. */
export function LostJobNotice() {
  const lost = useLiveValue(lostJob)
  const { Project, ProfileName } = useCurrent(() => CurrentProfile)
  const [hasFailed, setFailed] = useState(false)
  if (!lost) return null
  const texts = strings.Home_screen
  const restore = () =>
    bringBackLostJob(lost).catch(error => {
      logError('The job is not restored', LogCategory.DATABASE, error)
      setFailed(true)
    })
  const said = formatString(
    texts.LOSTJOB,
    lost.ProfileName,
    lost.ProjectName,
    ProfileName,
    Project.Name,
  )
  return (
    <PopupModalComponent
      labelName={strings.ProfileDetailsScreen.ALERT}
      descriptionName={lost.canReturn ? `${said}\n${texts.RESTORELOSTJOB}` : said}
      errorMessage={hasFailed ? strings.ProfileDetailsScreen.ERRORMESSAGE : undefined}
      onpressOK={lost.canReturn ? restore : leaveLostJob}
      okButtonText={lost.canReturn ? strings.ProfileDetailsScreen.RESTOREBTN : undefined}
      onpressCancel={lost.canReturn ? leaveLostJob : undefined}
    />
  )
}
