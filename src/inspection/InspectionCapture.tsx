/*
 * Shows the live picture of the probe with its status and controls, and lays the result over it
 * once a picture has been judged. The parts share one Inspection: they subscribe to its capture,
 * link and video states and act by calling methods on capture and link, whose changes come back
 * through those states. A snapshot takes another path, as it is kept in the component until its
 * dialog is closed.
 */
import { useState } from 'react'
import { useLiveValue } from '../core/liveValue'
import { strings } from '../i18n/strings'
import { classNames } from '../ui/classNames'
import { Spinner } from '../ui/Spinner'
import { T } from '../ui/theme'
import { CapturedImageDialog } from './CapturedImageDialog'
import { FiberProbePreview } from './FiberProbePreview'
import styles from './InspectionCapture.module.css'
import { InspectionLiveResult } from './InspectionLiveResult'
import type { Inspection } from './inspection'
import {
  describeStatus,
  type InspectionState,
  isAwaited,
  isLeft,
  isOutOfReach,
} from './inspectionStatus'
import { isPlaying } from './liveVideo'
import { ProbeDialog } from './ProbeDialog'
import { isBusy } from './probeLink'
import type { LiveResultProps } from './session'
import { InspectionNavBar } from './widgets/InspectionNavBar'
import { CameraIcon, PlayIcon, StopIcon, TestIcon, TorchIcon } from './widgets/icons'
import { JobHeader } from './widgets/JobHeader'
import { PillButton } from './widgets/PillButton'

/**
 * Gathers parts of three live states into the one plain object that describeStatus, isAwaited,
 * isLeft and isOutOfReach work on. It calls hooks, so a component must call it unconditionally and
 * in the same order at each render.
 */
function useInspection({ capture, link, video, isDemo }: Inspection): InspectionState {
  return {
    capture: useLiveValue(capture.state, ({ run }) => run),
    link: useLiveValue(link.state, ({ run }) => run),
    currentSsid: useLiveValue(link.state, state => state.currentSsid),
    // The picture changes many times a second.
    video: useLiveValue(video.state, ({ picture, ...state }) => state),
    isDemo,
  }
}

interface PartProps {
  inspection: Inspection
}

/**
 * Whether a probe is connected is read from the video, while its name comes from the network the
 * link knows. The two can differ: with video but no network name, the general word for the probe
 * stands in for the name.
 */
function ProbeStatus({ inspection }: PartProps) {
  const { link } = inspection
  const state = useInspection(inspection)
  // This is a key into the texts and not a text itself, so it has to name an entry of
  // SummaryAutoTestScreen.
  const notice = useLiveValue(link.state, state => state.notice)
  const texts = strings.SummaryAutoTestScreen
  const { connected } = state.video
  return (
    <>
      <div className={styles.probe}>
        <PillButton
          icon={<TorchIcon />}
          label={texts.INSPECTION_PROBE}
          onPress={() => link.openDialog()}
          testID="ProbeButton"
        />
        <span className={classNames(styles.dot, connected && styles.connected)} />
        <p style={T.body} data-testid="ProbeName">
          {connected
            ? `${texts.INSPECTION_CONNECTED}: ${state.currentSsid ?? texts.INSPECTION_PROBE}`
            : texts.INSPECTION_NO_PROBE}
        </p>
      </div>
      <p style={T.status} data-testid="InspectionStatus">
        {describeStatus(state)}
      </p>
      {notice && (
        <p role="status" style={T.advisory} data-testid="InspectionNotice">
          {texts[notice]}
        </p>
      )}
    </>
  )
}

/** The picture of the probe, or what leads to one. */
function Sight({ inspection }: PartProps) {
  const { capture, link, video } = inspection
  const state = useInspection(inspection)
  // Reduced to a yes or no, because only the presence of a picture matters here. FiberProbePreview
  // follows the pictures themselves, outside of React's rendering.
  const isSeen = useLiveValue(video.state, ({ picture }) => picture !== undefined)
  const texts = strings.SummaryAutoTestScreen
  const test = () => {
    // The target is a plain div that cannot be disabled like a button, so a tap has to be checked
    // here.
    if (!isLeft(state)) capture.test()
  }
  return (
    <section className={styles.sight}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the test button does the same */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: as above */}
      <div className={styles.target} onClick={test} data-testid="ProbePreview">
        {isSeen && <FiberProbePreview video={video} />}
      </div>
      {!isSeen && (
        <div className={styles.nothing}>
          <p>{texts.INSPECTION_NO_PREVIEW}</p>
          {isAwaited(state) && <Spinner size={32} />}
          {!isBusy(state.link) && (
            <PillButton
              isNext
              label={texts.INSPECTION_PROBE}
              onPress={() => link.openDialog()}
              testID="FindProbe"
            />
          )}
        </div>
      )}
    </section>
  )
}

/**
 * While a picture is analysed, a spinner takes the place of the test button, so no second test can
 * be started from this row. The buttons beside it stay and depend on isOff alone.
 */
function Controls({ inspection, onShot }: PartProps & { onShot: (picture: string) => void }) {
  const { capture } = inspection
  const state = useInspection(inspection)
  const { SummaryAutoTestScreen: texts, ToneGenerator } = strings
  const isOff = isOutOfReach(state)
  // Icon and label tell what a press will do, so they are the opposite of the present state: stop
  // while the video plays, start while it does not.
  const isRunning = isPlaying(state.video)
  const takeSnapshot = () => {
    const picture = capture.takePicture()
    // Without a picture nothing is handed up, and so no dialog opens.
    if (picture) onShot(picture)
  }
  return (
    <section className={styles.controls}>
      <button
        type="button"
        className={styles.control}
        aria-label={isRunning ? ToneGenerator.STOP : ToneGenerator.START}
        disabled={isOff}
        onClick={() => capture.togglePlaying()}
        data-testid="PlayButton"
      >
        {isRunning ? <StopIcon size={48} /> : <PlayIcon size={48} />}
      </button>
      {state.capture === 'ANALYSING' ? (
        <span className={styles.busy}>
          <Spinner size={32} label={texts.INSPECTION_ANALYSING} />
        </span>
      ) : (
        <PillButton
          icon={<TestIcon />}
          label={texts.INSPECTION_TEST}
          onPress={() => capture.test()}
          disabled={isOff}
          isNext={state.video.connected}
          style={{ height: '6.4rem', fontSize: 'var(--text-large)' }}
          testID="InspectionTest"
        />
      )}
      <button
        type="button"
        className={styles.control}
        aria-label={texts.INSPECTION_CAPTURED}
        disabled={isOff}
        onClick={takeSnapshot}
        data-testid="SnapshotButton"
      >
        <CameraIcon size={38} />
      </button>
    </section>
  )
}

/**
 * The props of the result view without those that are filled in below: onRetake is set there, and
 * what belongs to the judged picture comes from endFace.
 */
type InspectionCaptureProps = PartProps &
  Omit<LiveResultProps, 'frameBase64' | 'record' | 'advisory' | 'probeSsid' | 'onRetake'> & {
    onClose: () => void
  }

/** The live picture of an end face, and over it what was found in one of its pictures. */
export function InspectionCapture({ inspection, onClose, ...inspected }: InspectionCaptureProps) {
  const { capture, link, video } = inspection
  const { run, endFace } = useLiveValue(capture.state)
  // The snapshot dialog is open exactly as long as this holds a picture.
  const [shot, setShot] = useState<string>()
  const { project, job, label, onHome } = inspected
  // Both are needed: run says that a result is due, endFace holds what to show. Meanwhile the live
  // part stays mounted but inert, so neither taps nor focus reach it under the result, and its
  // navigation bar gives way to that of the result. After a retake the result view is unmounted,
  // and the next result starts with a fresh one.
  const isResult = run === 'RESULT' && endFace
  return (
    <>
      <div className={styles.live} inert={Boolean(isResult)} data-testid="InspectionCapture">
        <section className={styles.head}>
          <JobHeader project={project} job={job} label={label} />
          <ProbeStatus inspection={inspection} />
        </section>
        <Sight inspection={inspection} />
        <Controls inspection={inspection} onShot={setShot} />
        {!isResult && <InspectionNavBar onBack={onClose} onHome={onHome} showSave={false} />}
      </div>
      {isResult && (
        <div className={styles.result}>
          <InspectionLiveResult {...inspected} {...endFace} onRetake={() => capture.retake()} />
        </div>
      )}
      {shot && <CapturedImageDialog shot={shot} onClose={() => setShot(undefined)} />}
      <ProbeDialog link={link} video={video} />
    </>
  )
}
