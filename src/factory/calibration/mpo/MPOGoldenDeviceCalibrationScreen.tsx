/*
 * Puts together the bench on which a golden device gets its calibration from an imported file. One
 * `GoldenCalibration` is made per mount and shared by the panels, which read its bench and file
 * state for themselves. The order on screen follows the work: dark voltage, file, summary, saving,
 * then one card per channel. Texts come from the translated strings, and a popup over it all lists
 * readings that fell outside the permitted range.
 */
import { useEffect, useRef, useState } from 'react'
import { useLiveValue } from '../../../core/liveValue'
import { strings } from '../../../i18n/strings'
import { HomeBottomTabInner } from '../../../ui/BottomBar'
import { CustomScreen } from '../../../ui/CustomScreen'
import { HeaderComponent } from '../../../ui/HeaderComponent'
import { Notice } from '../../../ui/Notice'
import { OfflineNote, useInternetConnection } from '../../../ui/OfflineNote'
import { PopupModalComponent } from '../../../ui/PopupModalComponent'
import { BenchHints } from './BenchHints'
import styles from './benchScreen.module.css'
import { goldenTexts } from './benchTexts'
import { scrollToChannel } from './ChannelCard'
import { DarkVoltagePanel } from './DarkVoltagePanel'
import { GoldenChannel } from './GoldenChannel'
import { FilePanel, GoldenSummary, SaveAll } from './GoldenPanels'
import { GoldenCalibration } from './goldenCalibration'
import { groupByChannel } from './referenceReadings'

declare module '../../../ui/navigation' {
  interface Routes {
    MPOGoldenDeviceCalibrationScreen: undefined
  }
}

function Channels({ calibration }: { calibration: GoldenCalibration }) {
  const rows = useLiveValue(calibration.bench.state, state => state.rows)
  const texts = strings.MPOGoldenDeviceCalibration
  // Without rows there is nothing to group, and the notice tells the user to import a file first.
  if (rows.length === 0) {
    return (
      <Notice title={texts.NO_CALIBRATION_DATA_IMPORTED} text={texts.IMPORT_FILE_DESCRIPTION} />
    )
  }
  // Rows of both wavelengths of a channel share one card, keyed by channel number rather than
  // position. The `!` holds as long as `groupByChannel` gives no empty group.
  return groupByChannel(rows).map(channel => (
    <GoldenChannel key={channel[0]!.channelNumber} calibration={calibration} rows={channel} />
  ))
}

/**
 * Subscribes here and not in the screen, so a change of `outOfRange` renders this popup again
 * without rendering every panel.
 */
function OutOfRange({ calibration }: { calibration: GoldenCalibration }) {
  // Doubles as the switch of the popup: while it is undefined or empty nothing is shown, otherwise
  // its text goes on a new line below the translated message. The popup has no state of its own,
  // so closing it depends on `dismissNotice` changing the calibration.
  const readings = useLiveValue(calibration.file, state => state.outOfRange)
  return (
    readings && (
      <PopupModalComponent
        descriptionName={`${strings.MPOGoldenDeviceCalibration.SAVE_ALL_RANGE_VALIDATION_FAILED}\n${readings}`}
        onpressOK={() => calibration.dismissNotice()}
      />
    )
  )
}

/** Calibrates the MPO tester by which others are calibrated, from a file of its bench. */
export default function MPOGoldenDeviceCalibrationScreen() {
  // Made once per mount through the function form, so all panels keep talking to the same
  // calibration across renders.
  const [calibration] = useState(() => new GoldenCalibration())
  // What `open` returns goes to React as the cleanup, which ties the life of the bench to that of
  // this screen.
  useEffect(() => calibration.bench.open(), [calibration])
  const isOnline = useInternetConnection()
  const list = useRef<HTMLElement>(null)
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={strings.MPOGoldenDeviceCalibration.TITLE} />
      <main ref={list} className={styles.list} data-testid="MPOGoldenDeviceCalibrationScreen">
        <BenchHints link={calibration.bench.link} texts={goldenTexts()} />
        <DarkVoltagePanel
          bench={calibration.bench}
          texts={goldenTexts()}
          continueText={strings.ModalComponent.CONTINUE}
          isOnline={isOnline}
          testID="SaveDarkVoltage"
        />
        <FilePanel calibration={calibration} isOnline={isOnline} />
        <GoldenSummary calibration={calibration} />
        <SaveAll
          calibration={calibration}
          onChannel={channel => scrollToChannel(list.current, channel)}
        />
        <Channels calibration={calibration} />
      </main>
      {!isOnline && <OfflineNote />}
      <HomeBottomTabInner />
      <OutOfRange calibration={calibration} />
    </CustomScreen>
  )
}
