/*
 * Puts together the bench on which a connected MPO tester is calibrated against a golden device.
 * One `DutCalibration` is made per mount and handed to the panels, which share its state; the
 * screen itself keeps no readings. Opening the bench and fetching the golden devices run as
 * effects after the first render, the fetch again whenever the connection to the internet changes.
 * Rows that appear in the bench state replace the notice with one card per channel, and the save
 * panel can scroll the list to a channel.
 */
import { useEffect, useRef, useState } from 'react'
import { useLiveValue } from '../../../core/liveValue'
import { useCurrent } from '../../../core/readers'
import { HomeBottomTabInner } from '../../../ui/BottomBar'
import { CustomScreen } from '../../../ui/CustomScreen'
import { CurrentChoice } from '../../../ui/frames/CurrentChoice'
import { HeaderComponent } from '../../../ui/HeaderComponent'
import { Notice } from '../../../ui/Notice'
import { OfflineNote, useInternetConnection } from '../../../ui/OfflineNote'
import { PopupModalComponent } from '../../../ui/PopupModalComponent'
import { BenchHints } from './BenchHints'
import styles from './benchScreen.module.css'
import { dutTexts } from './benchTexts'
import { scrollToChannel } from './ChannelCard'
import { getConnectedDeviceSerialNumber } from './cloudReadings'
import { DarkVoltagePanel } from './DarkVoltagePanel'
import { DutChannel } from './DutChannel'
import { DutSummary, ReferencePanel, SaveCalibration } from './DutPanels'
import { DutCalibration } from './dutCalibration'
import { groupByChannel } from './referenceReadings'

declare module '../../../ui/navigation' {
  interface Routes {
    MPODUTCalibrationScreen: undefined
  }
}

function Channels({ calibration }: { calibration: DutCalibration }) {
  // Rows are looked at before the loading state, so cards that are already there stay on screen
  // while golden devices are being fetched again.
  const rows = useLiveValue(calibration.bench.state, state => state.rows)
  const isLoading = useLiveValue(calibration.golden, state => state.isLoading)
  if (rows.length > 0) {
    // A card gets all rows of its channel, both wavelengths included where present. The `!` relies
    // on `groupByChannel` giving no empty group, and the channel number as key keeps a card's
    // state with its channel when the rows change.
    return groupByChannel(rows).map(channel => (
      <DutChannel key={channel[0]!.channelNumber} calibration={calibration} rows={channel} />
    ))
  }
  // Reached without rows alone: either the golden devices are still on their way, or none with
  // readings has been selected yet.
  return isLoading ? (
    <Notice
      isBusy
      title="Fetching golden devices"
      text="Loading golden device data from Firestore."
    />
  ) : (
    <Notice
      title="No calibration readings"
      text="Select a golden device with saved readings to calibrate the DUT."
    />
  )
}

/** Calibrates an MPO tester by what a golden device has measured. It has no translations. */
export default function MPODUTCalibrationScreen() {
  // The function form builds the calibration once per mount. Passing `new DutCalibration()`
  // directly would construct another one on every render and throw it away.
  const [calibration] = useState(() => new DutCalibration())
  // The arrow passes on the result of `open`, which React takes as the effect's cleanup. Putting
  // the call in braces without a `return` would drop it, and the bench would not be ended when the
  // screen is left.
  useEffect(() => calibration.bench.open(), [calibration])
  const isOnline = useInternetConnection()
  // `void` discards the promise, since an effect may return nothing but a cleanup function. The
  // current `isOnline` goes along, so coming back online triggers a new fetch.
  useEffect(() => void calibration.fetchGoldenDevices(isOnline), [calibration, isOnline])
  const isLightMissing = useLiveValue(calibration.golden, state => state.isLightMissing)
  const serialNumber = useCurrent(getConnectedDeviceSerialNumber)
  // Points at the scrolling element, so that `scrollToChannel` gets this screen's list. It is read
  // at the time of the call, when the element is mounted.
  const list = useRef<HTMLElement>(null)
  return (
    <CustomScreen isSafe>
      <HeaderComponent title="MPO DUT Calibration" />
      <main ref={list} className={styles.list} data-testid="MPODUTCalibrationScreen">
        <BenchHints link={calibration.bench.link} texts={dutTexts()} />
        <CurrentChoice label="Calibrating DUT S/N" value={serialNumber || '--'} />
        <DarkVoltagePanel
          bench={calibration.bench}
          texts={dutTexts()}
          continueText="Continue"
          isOnline={isOnline}
          testID="saveMPODUTDarkVoltage"
        />
        <ReferencePanel calibration={calibration} />
        <DutSummary calibration={calibration} />
        <SaveCalibration
          calibration={calibration}
          onChannel={channel => scrollToChannel(list.current, channel)}
        />
        <Channels calibration={calibration} />
      </main>
      {!isOnline && <OfflineNote />}
      <HomeBottomTabInner />
      {isLightMissing && (
        <PopupModalComponent
          labelName="Information"
          descriptionName="Please connect the other device with the app."
          okButtonText="OK"
          onpressOK={() => calibration.dismissNotice()}
        />
      )}
    </CustomScreen>
  )
}
