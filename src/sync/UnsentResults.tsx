import { useCallback, useState } from 'react'
import { isCloudMember } from '../core/cloudUser'
import { logError } from '../core/log'
import { useCurrent } from '../core/readers'
import { strings } from '../i18n/strings'
import { formatString } from '../i18n/texts'
import {
  ASIDE,
  findPresent,
  isResultUpload,
  listAsideNow,
  placeOnDisk,
} from '../repositories/queueLog'
import { repeatOnChange } from '../storage/repeatOnChange'
import { IMAGE_CONSTANT } from '../ui/images'
import { LinkCard } from '../ui/LinkCard'
import { useFocusEffect, useNavigation } from '../ui/navigation'

/** Each counts once, though several changes of it may wait. Those for another organisation go up there. */
async function countResults(): Promise<number> {
  const results = (await listAsideNow()).filter(
    ({ reason, change }) => reason !== 'otherOrganisation' && isResultUpload(change),
  )
  return new Set((await findPresent(results)).map(({ change }) => placeOnDisk(change.Path))).size
}

/** Tells on the home screen how many results the cloud did not take, and leads to the reasons. */
export function UnsentResults() {
  const { navigate } = useNavigation()
  const isMember = useCurrent(isCloudMember)
  const [count, setCount] = useState(0)
  useFocusEffect(
    useCallback(() => {
      const look = () =>
        countResults().then(setCount, error => logError(`Unsent results are not known:: ${error}`))
      return repeatOnChange(ASIDE, look(), look)
    }, []),
  )
  if (!isMember || count === 0) return null
  return (
    <LinkCard
      icon={IMAGE_CONSTANT.Warning}
      label={formatString(strings.SyncComponent.RESULTSNOTSENT, count)}
      onPress={() => navigate('AutoSyncConfigurationScreen')}
      testID="UnsentResults"
    />
  )
}
