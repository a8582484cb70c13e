/*
 * Shows the job's channels as buttons that choose which ones the fault locator lights, and marks
 * the one that is lit at the moment. The choice and the lit channel live in the locator, not here:
 * a press calls the locator, and the live values bring the result back. The grid as a whole
 * follows the number of chosen channels and the lock, while each button follows its own two flags.
 */
import { useLiveValue } from '../../../core/liveValue'
import { useCurrent } from '../../../core/readers'
import { strings } from '../../../i18n/strings'
import { classNames } from '../../../ui/classNames'
import { FitText } from '../../../ui/FitText'
import { Section } from '../../../ui/Section'
import { channelList } from '../channels'
import { isUnderWay } from '../instrumentFlow'
import styles from './ChannelGrid.module.css'
import type { FaultLocator } from './faultLocator'

interface ChannelProps {
  locator: FaultLocator
  channel: number
  disabled: boolean
}

/** Only the one whose light has changed draws itself anew. */
function Channel({ locator, channel, disabled }: ChannelProps) {
  // Both selections yield a plain boolean, so a change elsewhere leaves this button's values as
  // they were.
  const isChosen = useLiveValue(locator.instrument.state, ({ choice }) => choice.includes(channel))
  const isLit = useLiveValue(locator.activeChannel, active => active === channel)
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      aria-current={isLit}
      disabled={disabled}
      className={classNames(styles.channel, isChosen && styles.chosen, isLit && styles.lit)}
      onClick={() => locator.toggle(channel)}
      data-testid={`channel-${channel}`}
    >
      <FitText smallest={0.8}>{strings.home_Autotest.MPOVFLFIBER}</FitText>
      <span className={styles.number}>{channel}</span>
    </button>
  )
}

/** Which channels are to be lit, and which one is. */
export function ChannelGrid({ locator }: { locator: FaultLocator }) {
  // Numbered from 1, so a channel's number serves as its key, its caption and the value in the
  // choice.
  const channels = useCurrent(channelList)
  // Only the length is needed for the count: three chosen out of twelve show as "(3/12)".
  const chosen = useLiveValue(locator.instrument.state, ({ choice }) => choice.length)
  // Locked while the instrument runs and also while a step of its run is under way, when running
  // may still be null. The choice thus cannot be changed from here during either; the mark of the
  // lit channel goes on changing.
  const isLocked = useLiveValue(
    locator.instrument.state,
    ({ run, running }) => running !== null || isUnderWay(run),
  )
  const texts = strings.home_Autotest
  return (
    <Section title={texts.MPOVFLMODE}>
      <div className={styles.head}>
        <span className={styles.count} data-testid="ChosenChannels">
          {`${texts.MPOSELECTFIBERS} (${chosen}/${channels.length})`}
        </span>
        <span className={styles.actions}>
          <button
            type="button"
            disabled={isLocked}
            onClick={() => locator.choose(channels)}
            data-testid="ChooseAllChannels"
          >
            {strings.ProjectList_screen.SELECTPROJECT}
          </button>
          <button
            type="button"
            disabled={isLocked}
            onClick={() => locator.choose([])}
            data-testid="ClearChannels"
          >
            {texts.MPOCLEAR}
          </button>
        </span>
      </div>
      <div className={styles.grid}>
        {channels.map(channel => (
          <Channel key={channel} locator={locator} channel={channel} disabled={isLocked} />
        ))}
      </div>
    </Section>
  )
}
