import { useLiveValue } from '../../../core/liveValue'
import { formatDecimalNumber } from '../../../i18n/decimals'
import { Badge } from './Badge'
import { ChannelCard, ReadingPanel } from './ChannelCard'
import { isDarkBusy } from './darkVoltage'
import type { DutCalibration } from './dutCalibration'
import type { GoldenRow } from './goldenDevices'
import { isWriting } from './mpoBench'
import { getReadingKey } from './referenceReadings'

interface DutReadingProps {
  calibration: DutCalibration
  row: GoldenRow
}

function DutReading({ calibration: { bench }, row }: DutReadingProps) {
  const key = getReadingKey(row)
  const { status, writtenCount, isAtWork } = useLiveValue(bench.state, state => ({
    status: state.statuses[key],
    writtenCount: state.writtenCounts[key],
    isAtWork: isWriting(state),
  }))
  const isMeasuring = useLiveValue(bench.dark.state, ({ run }) => isDarkBusy(run))
  const count = useLiveValue(bench.readings, () => bench.readingOf(row)?.adcCount)
  return (
    <ReadingPanel
      title={`${row.wavelength} nm`}
      badges={
        status === 'WRITING' ? (
          <Badge kind="busy">Writing</Badge>
        ) : status === 'WRITTEN' ? (
          <Badge kind="done">Written</Badge>
        ) : status === 'FAILED' ? (
          <Badge kind="failed">Failed</Badge>
        ) : (
          <Badge kind="plain">{count === undefined ? 'Waiting' : 'Ready'}</Badge>
        )
      }
      figures={[
        { label: 'DUT ADC', value: count ?? '--', testID: `DutADC-${key}` },
        { label: 'Golden Ref', value: `${formatDecimalNumber(row.referencePower, 2)}\u00a0dBm` },
        { label: 'Golden ADC', value: row.goldenADCCount ?? '--' },
        { label: 'Written ADC', value: (status === 'WRITTEN' && writtenCount) || '--' },
      ]}
      columns={2}
      status={status}
      saveText="Save"
      isLocked={(isAtWork && status !== 'WRITING') || isMeasuring || count === undefined}
      onSave={() => void bench.writeMPOCalibrationReading(row)}
      testID={`saveMPODUTCalibration-${key}`}
    />
  )
}

interface DutChannelProps {
  calibration: DutCalibration
  rows: readonly GoldenRow[]
}

/** What the golden device measured in a channel, and what the tester counts there now. */
export function DutChannel({ calibration, rows }: DutChannelProps) {
  const channel = rows[0]!.channelNumber
  const isBusy = useLiveValue(calibration.bench.state, ({ statuses }) =>
    rows.some(row => statuses[getReadingKey(row)] === 'WRITING'),
  )
  return (
    <ChannelCard
      channel={channel}
      title={`Channel ${channel}`}
      badge={isBusy && <Badge kind="busy">Writing</Badge>}
    >
      {rows.map(row => (
        <DutReading key={row.wavelength} calibration={calibration} row={row} />
      ))}
    </ChannelCard>
  )
}
