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
  /** To the next device. */
  onLeave: () => void
}

/** Fetches what the maker asks of the device, each time that the phone comes online. */
export function StationNotices({ station, isOnline, onLeave }: NoticesProps) {
  // Before the screen is drawn, or it would say for a moment that there are no ranges.
  useLayoutEffect(() => {
    if (isOnline) station.fetch()
  }, [station, isOnline])
  const { isLoading } = useLiveValue(station.configuration.state)
  const isKnown = useCurrent(() => station.configuration.isKnown)
  const { NORANGES, OTHERTYPE } = strings.PreProdTestScreen
  const leave = { label: strings.bleText.LISTOFTESTERS, onPress: onLeave, testID: 'NextDevice' }
  const retry = {
    label: strings.SyncComponent.TRYAGAIN,
    onPress: () => station.fetch(),
    testID: 'FetchRanges',
  }
  const isOther = station.configuration.type === undefined
  if (!isOther && (!isOnline || isKnown || isLoading)) return null
  return (
    <Section>
      <Notice
        icon={IMAGE_CONSTANT.Warning}
        {...(isOther
          ? { text: OTHERTYPE, action: leave, testID: 'OtherType' }
          : { text: NORANGES, action: retry, testID: 'NoRanges' })}
      />
    </Section>
  )
}
