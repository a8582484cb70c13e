import { useLayoutEffect } from 'react'
import { useLiveValue } from '../../core/liveValue'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Notice } from '../../ui/Notice'
import { Section } from '../../ui/Section'
import type { Station } from './station'

interface NoticesProps {
  station: Station
  isOnline: boolean
}

/** Fetches what the maker asks of the device, each time that the phone comes online. */
export function StationNotices({ station, isOnline }: NoticesProps) {
  // Before the screen is drawn, or it would say for a moment that there are no ranges.
  useLayoutEffect(() => {
    if (isOnline) station.fetch()
  }, [station, isOnline])
  const { isLoading } = useLiveValue(station.configuration.state)
  const isKnown = useCurrent(() => station.configuration.isKnown)
  if (!isOnline || isKnown || isLoading) return null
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
