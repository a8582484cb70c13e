import { useLiveValue } from '../../../core/liveValue'
import { useCurrent } from '../../../core/readers'
import { strings } from '../../../i18n/strings'
import { formatString } from '../../../i18n/texts'
import { ActionButton } from '../../../ui/ActionButton'
import { LabelText } from '../../../ui/LabelText'
import { Section } from '../../../ui/Section'
import styles from './benchScreen.module.css'
import { getConnectedDeviceSerialNumber } from './cloudReadings'
import { isDarkBusy } from './darkVoltage'
import { Figures } from './Figures'
import type { GoldenCalibration } from './goldenCalibration'
import { isWithinRange } from './goldenFile'
import { isWriting } from './mpoBench'
import { RunAction } from './RunAction'
import { groupByChannel } from './referenceReadings'

interface GoldenProps {
  calibration: GoldenCalibration
}

function useIsAtWork({ bench, file }: GoldenCalibration): boolean {
  const isWritingNow = useLiveValue(bench.state, isWriting)
  const isMeasuring = useLiveValue(bench.dark.state, ({ run }) => isDarkBusy(run))
  const isImporting = useLiveValue(file, state => state.isImporting)
  return isWritingNow || isMeasuring || isImporting
}

/** The file with what the golden device has to measure. */
export function FilePanel({ calibration, isOnline }: GoldenProps & { isOnline: boolean }) {
  const { name, importedAt, isImporting } = useLiveValue(calibration.file)
  const isAtWork = useIsAtWork(calibration)
  const serialNumber = useCurrent(getConnectedDeviceSerialNumber)
  const texts = strings.MPOGoldenDeviceCalibration
  return (
    <Section title={texts.CALIBRATION_FILE}>
      <div className={styles.panel}>
        <div className={styles.file}>
          <div>
            <strong data-testid="ImportedFile">
              <LabelText>{name || texts.NO_FILE_SELECTED}</LabelText>
            </strong>
            <p>{`${strings.TesterComponent.SERIALNUMBER.trim()}: ${serialNumber || '--'}`}</p>
            {importedAt && <p>{formatString(texts.LAST_IMPORTED, importedAt)}</p>}
          </div>
          <ActionButton
            tag={name ? 'negative' : 'positive'}
            label={isImporting ? texts.IMPORTING : texts.IMPORT_FILE}
            onPress={() => void calibration.importCalibrationFile()}
            disabled={isAtWork || !isOnline}
            testID="ImportCalibration"
          />
        </div>
        {!isOnline && <p className={styles.hint}>{texts.INTERNET_REQUIRED}</p>}
      </div>
    </Section>
  )
}

export function GoldenSummary({ calibration }: GoldenProps) {
  const { rows, statuses } = useLiveValue(calibration.bench.state)
  const texts = strings.MPOGoldenDeviceCalibration
  const channels = groupByChannel(rows)
  const passed = channels.filter(channel => channel.every(isWithinRange)).length
  const count = (status: string) =>
    `${Object.values(statuses).filter(other => other === status).length}/${rows.length}`
  return (
    <Section>
      <div className={styles.panel}>
        <Figures
          figures={[
            { label: texts.CHANNELS, value: channels.length, testID: 'ChannelCount' },
            { label: texts.PASS, value: passed, tone: 'pass', testID: 'PassCount' },
            {
              label: texts.FAIL,
              value: channels.length - passed,
              tone: 'fail',
              testID: 'FailCount',
            },
            { label: texts.WRITTEN, value: count('WRITTEN'), testID: 'WrittenCount' },
            { label: texts.UNSUCCESSFUL, value: count('FAILED'), testID: 'UnsuccessfulCount' },
          ]}
        />
      </div>
    </Section>
  )
}

interface SaveAllProps extends GoldenProps {
  onChannel: (channel: number) => void
}

export function SaveAll({ calibration, onChannel }: SaveAllProps) {
  const { bench } = calibration
  const isAtWork = useIsAtWork(calibration)
  const isUnsound = useLiveValue(bench.dark.state, ({ run }) => run === 'FAILED')
  const isEmpty = useLiveValue(bench.state, ({ rows }) => rows.length === 0)
  const save = () =>
    void calibration.saveAllMPOCalibration(({ channelNumber }) => onChannel(channelNumber))
  return (
    <RunAction
      bench={bench}
      label={strings.MPOGoldenDeviceCalibration.SAVE_ALL}
      isLocked={isAtWork || isUnsound || isEmpty}
      onPress={save}
      testID="SaveAllMPOCalibration"
    />
  )
}
