import { ResultLine } from '../../results/ResultLine'
import { CustomCheckbox } from '../../ui/CustomCheckbox'
import { classNames } from '../../ui/classNames'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import styles from './BinListRow.module.css'
import { type BinRow, titleOf } from './binList'

interface BinListRowProps {
  row: BinRow
  isSelected: boolean
  onToggle: () => void
  /** Of what can be opened; while rows are being selected, a tap does that. */
  onPress: () => void
}

/** A project or a job, which can be opened, or a result, which is one target with its box. */
export function BinListRow({ row, isSelected, onToggle, onPress }: BinListRowProps) {
  const { result } = row
  const title = titleOf(row)
  const className = classNames(styles.row, isSelected && styles.selected)
  const box = (
    <CustomCheckbox
      isChecked={isSelected}
      onPress={onToggle}
      accessibilityLabel={title}
      testId="selectItem"
    />
  )
  if (result) {
    return (
      // biome-ignore lint/a11y/noLabelWithoutControl: the box is a button, which its label presses too
      <label className={className} data-testid="recycleBinItem">
        {box}
        <span className={styles.content}>
          <ResultLine result={result} title={title} />
        </span>
      </label>
    )
  }
  return (
    <div className={className}>
      {box}
      <button
        type="button"
        className={styles.content}
        onClick={onPress}
        data-testid="recleleBinScreenClickItem"
      >
        <span className={styles.title}>{title}</span>
        <Picture source={IMAGE_CONSTANT.NewRightArrow} size={18} />
      </button>
    </div>
  )
}
