import { useEffect } from 'react'
import { useLiveValue } from '../../core/liveValue'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { IMAGE_CONSTANT } from '../../ui/images'
import { OfflineNote, useInternetConnection } from '../../ui/NoInternet'
import { Notice } from '../../ui/Notice'
import { Section } from '../../ui/Section'
import type { Station } from './station'

/** Fetches what the maker asks of the device, each time that the phone comes online. */
export function StationNotices({ station }: { station: Station }) {
  const isOnline = useInternetConnection()
  useEffect(() => {
    if (isOnline) station.fetch()
  }, [station, isOnline])
  const { isLoading } = useLiveValue(station.configuration.state)
  const isKnown = useCurrent(() => station.configuration.isKnown)
  if (!isOnline) return <OfflineNote />
  if (isKnown || isLoading) return null
  return (
    <Section>
      <Notice
        icon={IMAGE_CONSTANT.Warning}
        text={strings.PreProdTestScreen.NORANGES}
        action={{
          label: strings.SyncComponent.TRYAGAIN,
          onPress: () => station.fetch(),
          testID: 'FetchRanges',
        }}
        testID="NoRanges"
      />
    </Section>
  )
}
