import { CurrentProfile } from '../../core/currentProfile'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { getEditedLimitDisplayName } from '../../measurement/limitNames'

/** What holds while another limit is being chosen. */
export const useCurrentLimit = () => ({
  label: strings.Limits.LIMIT,
  value: useCurrent(() =>
    getEditedLimitDisplayName(CurrentProfile.Limit, CurrentProfile.ProfileLimit),
  ),
})
