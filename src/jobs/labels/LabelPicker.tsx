/*
 * Draws a searchable list of labels that serves both for choosing one and for ticking several.
 * Which of the two it is depends on onSelectAll: with it, rows have boxes and a checkbox for all
 * appears beside the search; without it, the chosen row just ends in a check mark. The component
 * keeps the search text only. Taps go out through the callbacks, and the marks follow the
 * selection that the caller passes back.
 */
import { useState } from 'react'
import { strings } from '../../i18n/strings'
import { describeStatus } from '../../i18n/texts'
import { CheckboxWithText } from '../../ui/CheckboxWithText'
import { classNames } from '../../ui/classNames'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import { SearchField } from '../../ui/SearchField'
import { VirtualList } from '../../ui/VirtualList'
import type { JobLabel } from './jobLabels'
import styles from './LabelPicker.module.css'
import { verdictIcons } from './verdictIcons'

interface LabelPickerProps {
  /**
   * Names should be unique, since they serve both as row keys and as the identity of a tick.
   */
  labels: readonly JobLabel[]
  searchText: string
  /** The chosen label, or all that are ticked, in the order in which they were. */
  selected: string | readonly string[]
  /**
   * Called for a tap in both modes; whether that chooses, ticks or unticks is decided by the
   * caller.
   */
  onSelect: (label: string) => void
  /** Ticks so many labels at once, or none. */
  onSelectAll?: (labels: readonly string[]) => void
}

/** Labels with how each was tested last, and a search. */
export function LabelPicker({
  labels,
  searchText,
  selected,
  onSelect,
  onSelectAll,
}: LabelPickerProps) {
  const [search, setSearch] = useState('')
  // Upper case on both sides makes case irrelevant, and it also lets "strasse" find "Straße",
  // because "ß" becomes "SS".
  const sought = search.toUpperCase()
  const found = labels.filter(({ LabelName }) => LabelName.toUpperCase().includes(sought))
  // A single name is wrapped in an array first, since a Set made from the text "A-1" itself would
  // hold the characters "A", "-" and "1". An empty name matches no row unless a label is empty
  // too.
  const ticked = new Set(typeof selected === 'string' ? [selected] : selected)
  const isSelected = ({ LabelName }: JobLabel) => ticked.has(LabelName)
  // Judges the found rows alone: if A-1 and A-2 are listed, A-1 is ticked and the search leaves
  // just A-1, this is true. The length is checked because every() is true for an empty list, which
  // would show a tick over no rows.
  const areAllSelected = onSelectAll && found.length > 0 && found.every(isSelected)
  return (
    <>
      <div className={styles.search}>
        <SearchField
          value={search}
          onChangeText={setSearch}
          placeholder={searchText}
          testID="LabelSearch"
        />
        {onSelectAll && (
          <CheckboxWithText
            isChecked={areAllSelected}
            onPress={() => onSelectAll(areAllSelected ? [] : found.map(label => label.LabelName))}
            label={strings.ProjectArchive.SELECTALL}
            testID="SelectAllLabels"
          />
        )}
      </div>
      <div className={styles.list}>
        {found.length === 0 && (
          <p className={styles.empty}>{strings.SaveAsBottomSheet.NO_LABELS_FOUND}</p>
        )}
        <VirtualList
          rows={found}
          keyOf={({ LabelName }) => LabelName}
          subject={search}
          isFirstSeen={isSelected}
        >
          {label => (
            <button
              type="button"
              aria-pressed={isSelected(label)}
              className={styles.label}
              onClick={() => onSelect(label.LabelName)}
              data-testid="LabelRow"
            >
              {onSelectAll && (
                <span className={classNames(styles.box, isSelected(label) && styles.ticked)}>
                  {isSelected(label) && (
                    <Picture source={IMAGE_CONSTANT.Check} size={16} tint="currentcolor" />
                  )}
                </span>
              )}
              <span className={styles.mark}>
                {label.TestStatus && (
                  <Picture
                    source={verdictIcons[label.TestStatus]}
                    size={20}
                    label={describeStatus(label.TestStatus)}
                  />
                )}
              </span>
              <span className={styles.name}>{label.LabelName}</span>
              {!onSelectAll && isSelected(label) && (
                <Picture source={IMAGE_CONSTANT.Check} size={20} tint="currentcolor" />
              )}
            </button>
          )}
        </VirtualList>
      </div>
    </>
  )
}
