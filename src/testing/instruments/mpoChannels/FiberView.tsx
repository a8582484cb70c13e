import { useEffect, useState } from 'react'
import { SetRefDetailInfo } from '../../../core/current'
import { CurrentProfile } from '../../../core/currentProfile'
import { useLiveValue } from '../../../core/liveValue'
import { pause } from '../../../core/pause'
import { useCurrent } from '../../../core/readers'
import { useAppSelector } from '../../../core/store'
import { formatTestTime } from '../../../core/times'
import { getStreamLimit } from '../../../drivers/mpoStream'
import { stopFaultLocator } from '../../../drivers/stopInstruments'
import { WaveLength } from '../../../drivers/wavelengths'
import { strings } from '../../../i18n/strings'
import { ActionButton } from '../../../ui/ActionButton'
import { IMAGE_CONSTANT } from '../../../ui/images'
import { Notice } from '../../../ui/Notice'
import { PopupModalComponent } from '../../../ui/PopupModalComponent'
import { Section } from '../../../ui/Section'
import { SegmentedSelector } from '../../../ui/SegmentedSelector'
import { screenScale } from '../../../ui/theme'
import { MeasurementProgress } from '../../MeasurementProgress'
import { FiberTable } from './FiberTable'
import styles from './FiberView.module.css'
import { listFiberPowers } from './fiberPowers'
import { FiberReference } from './fiberReference'

const isToday = (date: Date): boolean => date.toDateString() === new Date().toDateString()

function ReferenceFoot({ reference }: { reference: FiberReference }) {
  const { run, takenAt } = useLiveValue(reference.state)
  const { SETREF } = strings.SetReference
  return (
    <div className={styles.foot}>
      {run === 'taking' && <MeasurementProgress progress={reference.progress} label={SETREF} />}
      {run !== 'taking' && takenAt && isToday(takenAt) && (
        <p className={styles.last} data-testid="FiberReferenceTime">
          {`${strings.home_Autotest.LASTDONETODAY} ${formatTestTime(takenAt.getTime())}`}
        </p>
      )}
      <ActionButton
        label={SETREF}
        icon={IMAGE_CONSTANT.SetRef}
        isLoading={run === 'taking'}
        onPress={() => reference.press()}
        testID="TakeFiberReference"
      />
    </div>
  )
}

function MissingReference({ reference }: { reference: FiberReference }) {
  const isMissing = useLiveValue(reference.state, ({ run }) => run === 'missing')
  const { MISSINGSETREFTITLE, RECONNECTDEVICE } = strings.SetReference
  return (
    isMissing && (
      <PopupModalComponent
        labelName={MISSINGSETREFTITLE}
        descriptionName={RECONNECTDEVICE}
        onpressOK={() => reference.dismiss()}
      />
    )
  )
}

/**
 * Switches off the fault locator, which may have been left on, and answers whether the tester has had the
 * time to see its fibers since.
 */
function useSight(): boolean {
  const [canSee, setCanSee] = useState(false)
  useEffect(() => {
    void stopFaultLocator().then(async wasOn => {
      if (wasOn) await pause(getStreamLimit(CurrentProfile))
      setCanSee(true)
    })
  }, [])
  return canSee
}

/** Without any fiber the light may come from the other side. Told once, until one is lit again. */
function OtherSideWarning({ hasFibers }: { hasFibers: boolean }) {
  const [isRead, setRead] = useState(false)
  useEffect(() => {
    if (hasFibers) setRead(false)
  }, [hasFibers])
  if (hasFibers || isRead) return null
  const texts = strings.MPOLightSourcePowerMeter
  return (
    <PopupModalComponent
      labelName={texts.LIGHT_SOURCE_OTHER_SIDE_TITLE}
      descriptionName={texts.LIGHT_SOURCE_OTHER_SIDE_MESSAGE}
      onpressOK={() => setRead(true)}
    />
  )
}

/** What arrives of the light that an MPO tester sends through its fibers all the time. */
export function FiberView() {
  const [reference] = useState(() => new FiberReference())
  useEffect(() => () => reference.close(), [reference])
  const canSee = useSight()
  const [wavelength, setWavelength] = useState<string>(WaveLength.ShortWaveLength_SM)
  const wiremap = useAppSelector(state => state.fiberDeviceWireMap.wiremapStatus)
  useCurrent(() => [SetRefDetailInfo, CurrentProfile])
  const fibers = listFiberPowers(wiremap, wavelength)
  const texts = strings.MPOLightSourcePowerMeter
  const { MAIN, REMOTE } = strings.HomeScreen
  const hasFibers = fibers.length > 0
  return (
    <>
      <main className={styles.content} data-testid="MPOLSPMScreen">
        <Section title={texts.SCREEN_TITLE}>
          <div className={styles.head}>
            <SegmentedSelector
              options={[
                { label: texts.WAVELENGTH_1310, value: WaveLength.ShortWaveLength_SM },
                { label: texts.WAVELENGTH_1550, value: WaveLength.LongWaveLength_SM },
              ]}
              value={wavelength}
              onChange={setWavelength}
              segmentStyle={{ minWidth: screenScale(84) }}
            />
            <span className={styles.legend}>
              <span>{MAIN}</span>
              <span className={styles.remote}>{REMOTE}</span>
            </span>
          </div>
          {hasFibers ? (
            <div className={styles.list}>
              <FiberTable fibers={fibers} />
            </div>
          ) : (
            <Notice text={strings.SelectProjectAndProfile.NODATAAVAILABLE} />
          )}
        </Section>
      </main>
      {hasFibers && <ReferenceFoot reference={reference} />}
      <MissingReference reference={reference} />
      {canSee && <OtherSideWarning hasFibers={hasFibers} />}
    </>
  )
}
