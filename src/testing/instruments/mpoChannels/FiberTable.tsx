import { Status } from '../../../core/constants'
import { strings } from '../../../i18n/strings'
import { describeStatus } from '../../../i18n/texts'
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

const EndCells = ({ end, limit }: EndCellsProps) => (
  <>
    <td>{toText(end.power)}</td>
    <td>{toText(end.loss)}</td>
    <td>{toText(limit)}</td>
    <td className={classNames(isExceeded(end) && styles.exceeded)}>{toText(end.margin)}</td>
  </>
)

function Fiber({ main, remote, limit, ends }: FiberPowers) {
  const isFailed = isExceeded(ends.main) || isExceeded(ends.remote)
  return (
    <tbody className={classNames(isFailed && styles.failed)}>
      <tr>
        <th scope="rowgroup" rowSpan={2}>
          {`M${main} - R${remote}`}
          {isFailed && (
            <span className={styles.verdict}>
              <Picture source={IMAGE_CONSTANT.Fail_Circle} size={14} />
              {describeStatus(Status.FAIL)}
            </span>
          )}
        </th>
        <EndCells end={ends.main} limit={limit} />
      </tr>
      <tr className={styles.remote}>
        <EndCells end={ends.remote} limit={limit} />
      </tr>
    </tbody>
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
      {fibers.map(fiber => (
        <Fiber key={fiber.main} {...fiber} />
      ))}
    </table>
  )
}
