import { strings } from '../../../i18n/strings'
import { classNames } from '../../../ui/classNames'
import { IMAGE_CONSTANT } from '../../../ui/images'
import { Picture } from '../../../ui/Picture'
import { toText } from '../powerMeter/Figure'
import styles from './FiberTable.module.css'
import type { FiberPowers, ReceivedPower } from './fiberPowers'

const isExceeded = ({ margin }: ReceivedPower): boolean => margin !== undefined && margin < 0

interface EndCellsProps {
  end: ReceivedPower
  limit: number | undefined
}

function EndCells({ end, limit }: EndCellsProps) {
  const isTooMuch = isExceeded(end)
  return (
    <>
      <td>{toText(end.power)}</td>
      <td>{toText(end.loss)}</td>
      <td>{toText(limit)}</td>
      <td className={classNames(isTooMuch && styles.exceeded)}>
        {isTooMuch && (
          <Picture source={IMAGE_CONSTANT.Fail_Circle} size={14} className={styles.sign} />
        )}
        {toText(end.margin)}
      </td>
    </>
  )
}

/** What arrives at both ends of each fiber, one below the other. */
export function FiberTable({ fibers }: { fibers: readonly FiberPowers[] }) {
  const { POWER, LOSS, LIMIT, MARGIN } = strings.LightSource_PowerMeter
  const titles = [strings.MPOLightSourcePowerMeter.CHANNEL, POWER, LOSS, LIMIT, MARGIN]
  return (
    <table className={styles.table} data-testid="FiberPowers">
      <thead>
        <tr>
          {titles.map(title => (
            <th key={title} scope="col">
              {title}
            </th>
          ))}
        </tr>
      </thead>
      {fibers.map(({ main, remote, limit, ends }) => (
        <tbody
          key={main}
          className={classNames(
            (isExceeded(ends.main) || isExceeded(ends.remote)) && styles.failed,
          )}
        >
          <tr>
            <th scope="rowgroup" rowSpan={2}>{`M${main} - R${remote}`}</th>
            <EndCells end={ends.main} limit={limit} />
          </tr>
          <tr className={styles.remote}>
            <EndCells end={ends.remote} limit={limit} />
          </tr>
        </tbody>
      ))}
    </table>
  )
}
