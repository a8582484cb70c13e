/*
 * Follows the wiremap in the store and sums it up in four cells. An effect turns each report into
 * rows that are kept in local state, because the next rows depend on the previous ones: an invalid
 * or empty report must not simply replace them. The summary is then worked out from these rows on
 * each render.
 */
import { useEffect, useState } from 'react'
import { CurrentSettingsInfo } from '../core/current'
import { CurrentProfile } from '../core/currentProfile'
import { useCurrent } from '../core/readers'
import { isMPOWiremap } from '../core/records'
import { useAppSelector } from '../core/store'
import { lengthUnit } from '../i18n/measuredValues'
import { strings } from '../i18n/strings'
import { capitalize } from '../i18n/texts'
import { nextFiberRows, noFibers, summarizeFibers } from './fiberRows'
import styles from './MpoSummary.module.css'

function polarityOf(polarity = ''): string {
  // Both prefixes are cut from the stored name, so 'POLARITY_B' shows as 'B'.
  const name = polarity.replace('POLARITY_', '').replace('CUSTOM', '')
  return capitalize(name) || '-'
}

/** The live MPO cable in four values; without a set reference its measured ones mean nothing. */
export function MpoSummary({ isReferenceDone }: { isReferenceDone: boolean }) {
  const wiremap = useAppSelector(state => state.fiberDeviceWireMap.wiremapStatus)
  const [fibers, setFibers] = useState(noFibers)
  // The unit is read here only to run the effect again when it changes, since finished rows hold
  // their lengths as text.
  const unit = useCurrent(() => CurrentSettingsInfo.unitValue)
  const polarity = useCurrent(() => CurrentProfile.polarityType)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the rows hold lengths in the user's unit
  useEffect(() => {
    // A status that is no wiremap leaves the rows alone. The updater form hands over the latest
    // rows without making them a dependency, which would start the effect again after each change.
    // No job is passed, so dark positions that a job leaves open stay in the rows here.
    if (isMPOWiremap(wiremap)) setFibers(previous => nextFiberRows(previous, wiremap))
  }, [wiremap, unit])

  const { length, worstLoss, worstFiber } = summarizeFibers(fibers.rows)
  const worst = worstFiber && `M${worstFiber.main_fiber}-R${worstFiber.remote_fiber}`
  const texts = strings.home_Autotest
  // Before the first report there are no rows: with a set reference the length then reads 0.00,
  // while loss and fiber show a dash.
  const cells = [
    [texts.POLARITY, polarityOf(polarity)],
    [strings.ProfileDetailsScreen.LENGTH, isReferenceDone && `${length} ${lengthUnit()}`],
    [texts.WORSTLOSS, isReferenceDone && worst && `${worstLoss} dB`],
    [texts.WORSTFIBER, isReferenceDone && worst],
  ]
  return (
    <dl className={styles.strip} data-testid="MpoSummary">
      {cells.map(([label, value]) => (
        <div key={String(label)} className={styles.cell}>
          <dt>{label}</dt>
          <dd>{value || '-'}</dd>
        </div>
      ))}
    </dl>
  )
}
