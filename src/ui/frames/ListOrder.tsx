import { useLiveValue } from '../../core/liveValue'
import { strings } from '../../i18n/strings'
import { CustomDropdown } from '../CustomDropdown'
import { IMAGE_CONSTANT } from '../images'
import { Picture } from '../Picture'
import styles from './ListOrder.module.css'
import type { RowList } from './rowList'

/** Chooses which rows are seen, and how they are sorted, where a list has ways of its own. */
export function ListOrder<Row>({ list }: { list: RowList<Row> }) {
  const { order, isDescending, filters } = useLiveValue(list.state)
  const { orders = [], filters: offered = [] } = list.table
  const choices = orders.map(value => ({ label: value.label, value }))
  const { SORTBY } = strings.TestResults
  const caption = SORTBY.replace(/\s*[:：]\s*$/, '')
  return (
    <div className={styles.bar}>
      <div className={styles.filters}>
        {offered.map(filter => (
          <button
            key={filter.label()}
            type="button"
            aria-pressed={filters.includes(filter)}
            className={styles.filter}
            style={{ color: filter.color }}
            onClick={() => list.toggleFilter(filter)}
            data-testid="RowFilter"
          >
            {filter.label()}
          </button>
        ))}
      </div>
      <div className={styles.order}>
        <span className={styles.caption}>{SORTBY}</span>
        <div className={styles.orders}>
          <CustomDropdown
            data={choices}
            selectedItem={choices.find(({ value }) => value === order)}
            onSelect={({ value }) => list.orderBy(value)}
            label={caption}
            hasAdditionalStyle
            testID="RowOrder"
          />
        </div>
        <button
          type="button"
          aria-label={`${caption}: ${order?.label}`}
          aria-pressed={isDescending}
          className={styles.turn}
          onClick={() => list.turnOrder()}
          data-testid="SortingToggleBtn"
        >
          <Picture source={IMAGE_CONSTANT.Sort} size={22} />
        </button>
      </div>
    </div>
  )
}
