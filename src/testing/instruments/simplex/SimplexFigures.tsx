import { useMemo, useState } from 'react'
import {
  DEVICE_WAVELENGTHS,
  FiberDeviceType,
  ProfileLimit_Type,
  Status,
} from '../../../core/constants'
import { getResolvedFiberDeviceType } from '../../../core/kinds'
import { useLiveValue } from '../../../core/liveValue'
import { calculateNetworkRows } from '../../../core/networkLimits'
import { readNumber } from '../../../core/numbers'
import { useAppSelector } from '../../../core/store'
import { lengthUnit } from '../../../i18n/measuredValues'
import { strings } from '../../../i18n/strings'
import { formatString } from '../../../i18n/texts'
import type { Side } from '../../../measurement/formulas'
import { isLinkTooLong } from '../../../measurement/grading'
import type { BySide } from '../../../measurement/opticalPower'
import { createLossCell, marginLabels } from '../../../results/fiberValues'
import { NetworkChoice } from '../../../results/NetworkChoice'
import { type ResultTab, ResultViews } from '../../../results/ResultViews'
import { VerdictCard } from '../../../results/VerdictCard'
import { Remark } from '../../../ui/Remark'
import { SummaryRow } from '../../../ui/SummaryRow'
import summary from '../../../ui/summary.module.css'
import { type Cell, ValueTable, verdictOf } from '../../../ui/ValueTable'
import { toText } from '../powerMeter/Figure'
import styles from './SimplexFigures.module.css'
import type { SimplexMeasured } from './simplexMeter'
import { detailsOf, readFiberLength } from './simplexRecord'
import type { SimplexTest } from './simplexTest'

const sides: readonly Side[] = ['short', 'long']

/** Of the light that was measured, also where the job is for other fibers than the tester. */
function measuredWavelengths({ levels, tested }: SimplexMeasured): BySide<number | undefined> {
  const { FiberDeviceType: deviceType } = levels.tester
  const { ProfileType: profileType } = tested.job
  const [short, long] =
    deviceType === FiberDeviceType.SM
      ? DEVICE_WAVELENGTHS[deviceType]
      : getResolvedFiberDeviceType({ deviceType, profileType })
  return { short, long }
}

/** For the application that the job certifies for. */
const isTooLong = ({ job, tested, measurement }: SimplexMeasured): boolean =>
  job.ProfileLimit.Type === ProfileLimit_Type.AppCertification &&
  isLinkTooLong(Number(measurement.LengthMeasurement), tested.maximumLength)

interface FiguresProps {
  test: SimplexTest
  measured: SimplexMeasured
}

/** Always as many digits: a figure that changes its width cannot be read. */
function PowerAndLoss({ measured }: Pick<FiguresProps, 'measured'>) {
  const details = detailsOf(measured)
  const nanometres = measuredWavelengths(measured)
  const texts = strings.LightSource_PowerMeter
  const powerAt = (side: Side): Cell => ({
    text: toText(readNumber(measured.levels.powers[side].corrected)),
  })
  const cellOf = (side: Side) => createLossCell(details[side])
  const resultAt = (side: Side): Cell => {
    const { result } = cellOf(side)
    return result ? verdictOf(result) : { text: '-' }
  }
  const rows: [title: string, read: (side: Side) => Cell][] = [
    [strings.SummaryAutoTestScreen.RESULT, resultAt],
    [texts.POWER, powerAt],
    [texts.LOSS, side => cellOf(side).loss],
    [texts.LOSS_LIMIT, side => cellOf(side).limit],
    [texts.MARGIN, side => cellOf(side).margin],
  ]
  return (
    <div className={styles.table}>
      <ValueTable
        columns={sides.map(side => formatString(texts.SHORT_WAVELENGTH_MM, nanometres[side]))}
        rows={rows.map(([title, read]) => ({ title, cells: sides.map(read) }))}
        cellID="simplex"
      />
    </div>
  )
}

function Margins({ test, measured }: FiguresProps) {
  const length = useLiveValue(test.length)
  const details = detailsOf(measured)
  const { levels, tested } = measured
  const labels = marginLabels({
    DeviceInfoDetail: levels.tester,
    ProjectProfileDetail: tested.job,
  })
  return (
    <dl className={summary.rows}>
      {sides.map(side => (
        <SummaryRow
          key={side}
          label={labels[side]}
          value={createLossCell(details[side]).margin}
          testID={`simplexMargin-${side}`}
        />
      ))}
      <SummaryRow
        label={`${strings.ProfileDetailsScreen.LENGTH} (${lengthUnit()})`}
        value={{
          text: readNumber(length) === undefined ? '-' : length,
          // Nothing else would tell why a fiber with good margins has failed.
          status: isTooLong(measured) ? Status.FAIL : undefined,
        }}
        testID="simplexLength"
        isQuiet
      />
    </dl>
  )
}

/** Which applications the fiber would carry; none as long as its length is not known. */
function Networks({ test, measured }: FiguresProps) {
  const length = readFiberLength(useLiveValue(test.length))
  const limits = useAppSelector(state => state.networkMasterAndResultInfo.networkMasterDataList)
  const { PerformanceGrade } = measured.tested.job.Cable
  const { short, long } = detailsOf(measured)
  const networks = useMemo(() => {
    if (length === undefined) return []
    const losses = { lossShortWaveLength: short.LossData, lossLongWaveLength: long.LossData }
    return calculateNetworkRows(limits, { networkType: PerformanceGrade, ...losses, length })
  }, [limits, PerformanceGrade, short.LossData, long.LossData, length])
  return <NetworkChoice networks={networks} onlyPass={false} />
}

/** How the fiber does at this moment, to be read from an arm's length. */
export function SimplexFigures({ test, measured }: FiguresProps) {
  const [tab, setTab] = useState<ResultTab>('loss')
  const { SUMMARY, LOSS, NETWORK } = strings.SummaryAutoTestScreen
  const { verdict } = measured
  const figures = { test, measured }
  return (
    <div className={styles.figures}>
      {verdict !== '-' && <VerdictCard status={verdict} />}
      {!measured.levels.reference ? (
        <Remark>{strings.SetReference.SETREFERROR}</Remark>
      ) : (
        verdict === '-' && <Remark>{strings.FiberLimit.LENGTH_ERROR}</Remark>
      )}
      <ResultViews
        tab={tab}
        onTab={setTab}
        views={[
          { value: 'summary', label: SUMMARY, view: <Margins {...figures} /> },
          { value: 'loss', label: LOSS, view: <PowerAndLoss measured={measured} /> },
          { value: 'network', label: NETWORK, view: <Networks {...figures} /> },
        ]}
      />
    </div>
  )
}
