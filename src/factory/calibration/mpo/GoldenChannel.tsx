import { useLiveValue } from '../../../core/liveValue'
import { formatDecimalNumber } from '../../../i18n/decimals'
import { strings } from '../../../i18n/strings'
import { formatString } from '../../../i18n/texts'
import { Badge } from './Badge'
import { ChannelCard, ReadingPanel } from './ChannelCard'
import { isDarkBusy } from './darkVoltage'
import type { GoldenCalibration } from './goldenCalibration'
import { type ImportedReading, isWithinRange } from './goldenFile'
import { getReadingKey } from './referenceReadings'

interface GoldenReadingProps {
  calibration: GoldenCalibration
  row: ImportedReading
}

function GoldenReading({ calibration: { bench }, row }: GoldenReadingProps) {
  const key = getReadingKey(row)
  const { status, writtenCount, isRunning } = useLiveValue(
    bench.state,
    ({ statuses, writtenCounts, run }) => ({
      status: statuses[key],
      writtenCount: writtenCounts[key],
      isRunning: run.isRunning,
    }),
  )
  const isLocked = useLiveValue(bench.dark.state, ({ run }) => isDarkBusy(run) || run === 'FAILED')
  const count = useLiveValue(bench.readings, () => bench.readingOf(row)?.adcCount)
  const texts = strings.MPOGoldenDeviceCalibration
  const { minLimit, maxLimit } = row.range
  return (
    <ReadingPanel
      title={`${row.wavelength} nm`}
      badges={
        <>
          <Badge kind="plain" testID={`ADC-${key}`}>{`ADC: ${count ?? '--'}`}</Badge>
          {status === 'WRITTEN' && (
            <Badge kind="done">{`${texts.WRITTEN}: ${writtenCount ?? '--'}`}</Badge>
          )}
          {status === 'FAILED' && <Badge kind="failed">{texts.UNSUCCESSFUL}</Badge>}
        </>
      }
      figures={[
        {
          label: texts.READING,
          value: formatDecimalNumber(row.referencePower, 2),
          tone: isWithinRange(row) ? undefined : 'fail',
        },
        { label: texts.MIN, value: formatDecimalNumber(minLimit, 2) },
        { label: texts.MAX, value: formatDecimalNumber(maxLimit, 2) },
      ]}
      columns={3}
      status={status}
      saveText={texts.SAVE}
      isLocked={isLocked || isRunning}
      isDark={count === undefined}
      onSave={() => void bench.writeMPOCalibrationReading(row)}
      testID={`SaveMPOCalibration-${key}`}
    />
  )
}

interface GoldenChannelProps {
  calibration: GoldenCalibration
  rows: readonly ImportedReading[]
}

/** What the golden device has to measure in a channel, and whether the tester has taken it. */
export function GoldenChannel({ calibration, rows }: GoldenChannelProps) {
  const channel = rows[0]!.channelNumber
  const isBusy = useLiveValue(calibration.bench.state, ({ statuses }) =>
    rows.some(row => statuses[getReadingKey(row)] === 'WRITING'),
  )
  const { CHANNEL_NUMBER, WRITING, FAIL } = strings.MPOGoldenDeviceCalibration
  return (
    <ChannelCard
      channel={channel}
      title={formatString(CHANNEL_NUMBER, channel)}
      badge={
        <>
          {!rows.every(isWithinRange) && <Badge kind="failed">{FAIL}</Badge>}
          {isBusy && <Badge kind="busy">{WRITING}</Badge>}
        </>
      }
    >
      {rows.map(row => (
        <GoldenReading key={row.wavelength} calibration={calibration} row={row} />
      ))}
    </ChannelCard>
  )
}
