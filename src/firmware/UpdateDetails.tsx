/*
 * Draws the parts of the firmware screen: the details of a tester with its versions, the progress
 * of an update, and the notice that the software is up to date. They keep no state and start
 * nothing; what they show comes from their props and the string table.
 */
import type { DeviceInfoModel } from '../core/records'
import { strings } from '../i18n/strings'
import { formatString } from '../i18n/texts'
import type { FirmwareUpdate } from '../tester/firmwareCheck'
import { kindName } from '../tester/testerKinds'
import { IMAGE_CONSTANT } from '../ui/images'
import { Picture } from '../ui/Picture'
import { ProgressBar } from '../ui/ProgressBar'
import { Section } from '../ui/Section'
import styles from './UpdateFirmwareScreen.module.css'

/**
 * A missing part goes together with its slash: '1.2' and '2.1.42' give '1.2/2.1.42', the second
 * alone '2.1.42'. With neither the result is empty, and the row shows '-'.
 */
const join = ({ nrf, stm }: FirmwareUpdate['versions']['current']): string =>
  [nrf, stm].filter(Boolean).join('/')

interface UpdateDetailsProps {
  tester: DeviceInfoModel
  /**
   * Both the current and the latest are listed even if `canInstall` is false; just the heading is
   * left out then.
   */
  versions: FirmwareUpdate['versions']
  /** Without it nothing may promise an update. */
  canInstall: boolean
}

/** Which firmware a tester has, and which it could have. */
export function UpdateDetails({ tester, versions, canInstall }: UpdateDetailsProps) {
  const texts = strings.UpdateSoftwareVerionScreen
  // The third member is the React key as well as the test id, so it has to differ from row to row.
  const rows = [
    [texts.SERIALNOINFO, tester.SerialNumber, 'SerialNumber'],
    [texts.DEVICENAMEINFO, tester.Name, 'DeviceName'],
    [texts.CURRENTFIRMWAREVERSION, join(versions.current), 'CurrentFirmware'],
    [texts.LATESTFIRMWAREVERSION, join(versions.latest), 'LatestFirmware'],
  ] as const
  // Labels may end in a colon, plain or full-width, which is cut off below: "Name :" becomes
  // "Name".
  return (
    <Section>
      {canInstall && (
        <div className={styles.head}>
          <Picture source={IMAGE_CONSTANT.UpdateAvailable} size={48} />
          <h2>{texts.UPDATEAVAILABLE}</h2>
          <p>{formatString(texts.UPDATEINFO, kindName(tester))}</p>
        </div>
      )}
      <dl className={styles.rows}>
        {rows.map(([label, value, testID]) => (
          <div key={testID} className={styles.row}>
            <dt>{label.trim().replace(/\s*[:：]$/, '')}</dt>
            <dd data-testid={testID}>{value || '-'}</dd>
          </div>
        ))}
      </dl>
    </Section>
  )
}

/** `isDone`: the radio has its firmware too. */
export function UpdateProgress({ percent, isDone }: { percent: number; isDone: boolean }) {
  // `percent` runs to 100, while the bar takes a share of 1: 42.4 is written as 42 and drawn as
  // 0.424. From 99.5 on the text already says 100, so the tick depends on `isDone` and not on the
  // number.
  const texts = strings.UpdateSoftwareVerionScreen
  return (
    <Section>
      <div className={styles.progress}>
        <p data-testid="UpdatePercent">
          <strong>
            {Math.round(percent)}
            {texts.PERCENTAGE}
          </strong>{' '}
          {texts.UPDATECOMPLETED}
        </p>
        <ProgressBar label={texts.UPDATE} share={percent / 100} />
        {isDone && (
          <p className={styles.done}>
            <Picture source={IMAGE_CONSTANT.OnlyTick} size={20} />
            {texts.UPDATESUCCESSFULLY}
          </p>
        )}
      </div>
    </Section>
  )
}

/**
 * Takes no props: whether the tester is up to date is for the caller to decide.
 */
export const UpToDate = () => (
  <Section>
    <div className={styles.head}>
      <Picture source={IMAGE_CONSTANT.UpdateSofwaveSuccessful} size={48} />
      <p className={styles.done} data-testid="UpToDate">
        <Picture source={IMAGE_CONSTANT.OnlyTick} size={20} />
        {strings.UpdateSoftwareVerionScreen.SOFTWAVEUPTODATE}
      </p>
    </div>
  </Section>
)
