/*
 * Lets the user scan for probes, select one, connect or disconnect, and set two options. The parts
 * keep no state of their own: they draw what the link reports and call its methods, so a tap shows
 * only once the link's state has changed. Where the link cannot join a network itself, the scan,
 * the list and the options are left out, while the notice and the buttons remain.
 */
import { useLiveValue } from '../core/liveValue'
import { strings } from '../i18n/strings'
import { ActionButton } from '../ui/ActionButton'
import { CheckboxWithText } from '../ui/CheckboxWithText'
import { DialogCard } from '../ui/DialogCard'
import { RadioButton } from '../ui/RadioButton'
import { Spinner } from '../ui/Spinner'
import { C, T } from '../ui/theme'
import type { LiveVideo } from './liveVideo'
import styles from './ProbeDialog.module.css'
import { isBusy, type ProbeLink } from './probeLink'

/**
 * A running scan takes the place of the button, so a second one cannot be started here. While the
 * link is busy with something else the button stays, but is disabled.
 */
function ScanLine({ link }: { link: ProbeLink }) {
  const { isScanning, run } = useLiveValue(link.state)
  const texts = strings.SummaryAutoTestScreen
  if (isScanning) {
    return (
      <p role="status" className={styles.scan} style={T.status}>
        <Spinner size={18} />
        {texts.INSPECTION_SCANNING}
      </p>
    )
  }
  return (
    <button
      type="button"
      className={styles.scan}
      disabled={isBusy(run)}
      onClick={() => void link.scan()}
      data-testid="ScanProbes"
    >
      {texts.INSPECTION_SCANAGAIN}
    </button>
  )
}

function KnownProbes({ link }: { link: ProbeLink }) {
  // A name serves as key, label and value at once, so known must not hold the same name twice. No
  // selection may be null here, and the radio buttons get undefined for it.
  const { known, selected } = useLiveValue(link.state)
  const texts = strings.SummaryAutoTestScreen
  // Without this an empty radio group would stand under its heading.
  if (known.length === 0) return <p style={T.body}>{texts.INSPECTION_PROBE_NONE_KNOWN}</p>
  return (
    <>
      <p style={T.bodyBold}>{texts.INSPECTION_PROBE_KNOWN}</p>
      <div role="radiogroup" aria-label={texts.INSPECTION_PROBE_KNOWN} className={styles.known}>
        {known.map(name => (
          <RadioButton
            key={name}
            label={name}
            value={name}
            selected={selected ?? undefined}
            onSelecting={() => link.select(name)}
            testID="KnownProbe"
          />
        ))}
      </div>
    </>
  )
}

/**
 * The boxes do not tick themselves: each asks the link to toggle, and follows the value that comes
 * back.
 */
function ProbeOptions({ link }: { link: ProbeLink }) {
  const { autoConnect, disconnectOnLeave } = useLiveValue(link.state)
  const texts = strings.SummaryAutoTestScreen
  const mark = { borderColor: C.pass, backgroundColor: C.pass }
  return (
    <div>
      <CheckboxWithText
        label={texts.INSPECTION_PROBE_AUTO}
        isChecked={autoConnect}
        onPress={() => link.toggleAutoConnect()}
        {...mark}
      />
      <CheckboxWithText
        label={texts.INSPECTION_PROBE_LEAVE}
        isChecked={disconnectOnLeave}
        onPress={() => link.toggleDisconnectOnLeave()}
        {...mark}
      />
    </div>
  )
}

/** Where the user chooses a probe, joins its network and leaves it. */
export function ProbeDialog({ link, video }: { link: ProbeLink; video: LiveVideo }) {
  const { isDialogOpen, notice, run, currentSsid } = useLiveValue(link.state)
  // Either sign is enough: a connected video, or a network name known to the link. So Disconnect
  // is also offered on a probe's network before any video has come. The result can be a string and
  // is only tested for truth. The hook must stay left of the ||, since on the right it would be
  // skipped in some renders, which React does not allow.
  const isConnected = useLiveValue(video.state, ({ connected }) => connected) || currentSsid
  const texts = strings.SummaryAutoTestScreen
  // Comes after the hooks, because React needs the same ones in each render, also while the dialog
  // is closed.
  if (!isDialogOpen) return null
  return (
    <DialogCard
      title={texts.INSPECTION_PROBE_TITLE}
      animation="fade"
      onBack={() => link.closeDialog()}
      buttons={
        <div className={styles.buttons}>
          <ActionButton
            tag="negative"
            label={texts.INSPECTION_PROBE_DISCONNECT}
            onPress={() => link.disconnect()}
            disabled={isBusy(run) || !isConnected}
            testID="DisconnectProbe"
          />
          <ActionButton
            tag="negative"
            label={texts.INSPECTION_PROBE_EXIT}
            onPress={() => link.closeDialog()}
            testID="CloseProbeDialog"
          />
          <ActionButton
            label={texts.INSPECTION_PROBE_CONNECT}
            onPress={() => link.connectSelected()}
            disabled={isBusy(run)}
            testID="ConnectProbe"
          />
        </div>
      }
      testID="ProbeDialog"
    >
      <div className={styles.choice}>
        {link.canJoin && <ScanLine link={link} />}
        {notice && (
          <p role="status" style={T.advisory}>
            {texts[notice]}
          </p>
        )}
        {/* Elsewhere the phone's settings have all this. */}
        {link.canJoin && (
          <>
            <KnownProbes link={link} />
            <ProbeOptions link={link} />
          </>
        )}
      </div>
    </DialogCard>
  )
}
