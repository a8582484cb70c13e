/*
 * Draws the small pictures that go with a job in a list: one for its type, and others for where it
 * is kept and whether it is locked. Both components read the job's record, which may be missing,
 * and each has its own way to show that.
 */
import { ProfileType } from '../../core/constants'
import { strings } from '../../i18n/strings'
import type { ListedJob } from '../../repositories/jobFiles'
import { IMAGE_CONSTANT, type ImageSource } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import { Spinner } from '../../ui/Spinner'
import { StatusIcons } from '../../ui/StatusIcons'
import { screenScale } from '../../ui/theme'

/**
 * Both kinds of copper job, LCU and LPCU, share one picture. The Record type demands an entry for
 * each type.
 */
const icons: Record<ProfileType, ImageSource> = {
  [ProfileType.MMF]: IMAGE_CONSTANT.MMIcon,
  [ProfileType.SMF]: IMAGE_CONSTANT.SMIcon,
  [ProfileType.ATF]: IMAGE_CONSTANT.ATIcon,
  [ProfileType.LCU]: IMAGE_CONSTANT.CUIcon,
  [ProfileType.LPCU]: IMAGE_CONSTANT.CUIcon,
  [ProfileType.CUPOE]: IMAGE_CONSTANT.CUPOEIcon,
  [ProfileType.MPOF]: IMAGE_CONSTANT.MPO_SM_Icon,
}

/** For which testers a job is; a warning where nobody can tell. */
export function JobIcon({ job: { record } }: { job: ListedJob }) {
  // Undefined when the job has no record or the record no type; both lead to the warning.
  const type = record?.ProfileType
  if (type) return <Picture source={icons[type]} size={40} label={strings.JobType[type]} />
  return <Picture source={IMAGE_CONSTANT.Warning} size={28} style={{ margin: screenScale(6) }} />
}

interface JobSignsProps {
  job: ListedJob
  isProjectLocked?: boolean
  isOpening: boolean
}

/** Where a job is kept, and whether it or its project is locked. */
export function JobSigns({ job: { record }, isProjectLocked, isOpening }: JobSignsProps) {
  // While the job is being opened, the spinner takes the place of the signs.
  if (isOpening) return <Spinner />
  // A lock on the project counts for its jobs too. Without a record isLocal stays undefined, which
  // keeps 'not known' apart from 'not local'.
  const isLocked = record?.IsLock || isProjectLocked
  return (
    <StatusIcons isLocal={record && Boolean(record.IsLocal)} isLocked={isLocked || undefined} />
  )
}
