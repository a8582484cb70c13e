import { useCallback, useState } from 'react'
import { isCloudMember } from '../core/cloudUser'
import { logError } from '../core/log'
import { useCurrent } from '../core/readers'
import { strings } from '../i18n/strings'
import { formatString } from '../i18n/texts'
import { ASIDE } from '../repositories/queueLog'
import { repeatOnChange } from '../storage/repeatOnChange'
import { IMAGE_CONSTANT } from '../ui/images'
import { LinkCard } from '../ui/LinkCard'
import { useFocusEffect, useNavigation } from '../ui/navigation'
import { countUnsent } from './countUnsent'

/** Tells on the home screen how many results the cloud did not take, and leads to the reasons. */
export function UnsentResults() {
  const { navigate } = useNavigation()
  const isMember = useCurrent(isCloudMember)
  const [count, setCount] = useState(0)
  useFocusEffect(
    useCallback(() => {
      const look = () =>
        countUnsent().then(setCount, error => logError(`Unsent results are not known:: ${error}`))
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
