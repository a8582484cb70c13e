/*
 * Shows the labels of a job as a searchable list from which one can be picked. The search text is
 * the state held here; the rows on show are derived from it and the labels at each render. The
 * selection lives with the parent: a press goes out through onSelect, and the mark moves once the
 * parent hands back a new selected value.
 */
import { useState } from 'react'
import { Status } from '../../core/constants'
import { strings } from '../../i18n/strings'
import { IMAGE_CONSTANT, type ImageSource } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import { SearchField } from '../../ui/SearchField'
import { VirtualList } from '../../ui/VirtualList'
import styles from './SaveAsBottomSheet.module.css'
import type { SheetLabel } from './saveAsLabels'

/**
 * Border verdicts share the picture of their plain counterpart, so the picture alone does not tell
 * them apart. The Record type makes a status without a picture a compile error.
 */
const icons: Record<Status, ImageSource> = {
  [Status.PASS]: IMAGE_CONSTANT.TestResultPass,
  [Status.PASS_BORDER]: IMAGE_CONSTANT.TestResultPass,
  [Status.FAIL]: IMAGE_CONSTANT.TestResultFail,
  [Status.FAIL_BORDER]: IMAGE_CONSTANT.TestResultFail,
  [Status.INFO]: IMAGE_CONSTANT.InfoStatus,
}

interface SaveAsLabelListProps {
  labels: readonly SheetLabel[]
  /**
   * Compared with LabelName exactly, case included. A text that equals no label leaves all rows
   * unpressed.
   */
  selected: string
  onSelect: (label: string) => void
}

/** The labels of the job, with a search. */
export function SaveAsLabelList({ labels, selected, onSelect }: SaveAsLabelListProps) {
  const [search, setSearch] = useState('')
  const texts = strings.SaveAsBottomSheet
  const sought = search.toLowerCase()
  // Both sides are in lower case, so "a-00" finds "A-0001". An empty search is contained in every
  // name and keeps the whole list.
  const found = labels.filter(({ LabelName }) => LabelName.toLowerCase().includes(sought))
  return (
    <>
      <div className={styles.search}>
        <SearchField
          value={search}
          onChangeText={setSearch}
          placeholder={texts.SEARCH_LABELS}
          testID="SaveAsSearch"
        />
      </div>
      <div className={styles.list}>
        {found.length === 0 && <p className={styles.empty}>{texts.NO_LABELS_FOUND}</p>}
        <VirtualList rows={found} keyOf={({ LabelName }) => LabelName} subject={search}>
          {({ LabelName, TestStatus }) => (
            <button
              type="button"
              aria-pressed={LabelName === selected}
              className={styles.label}
              onClick={() => onSelect(LabelName)}
              data-testid="SaveAsLabel"
            >
              <span className={styles.mark}>
                {TestStatus && <Picture source={icons[TestStatus]} size={20} label={TestStatus} />}
              </span>
              <span className={styles.name}>{LabelName}</span>
              {LabelName === selected && (
                <Picture source={IMAGE_CONSTANT.Check} size={20} tint="currentcolor" />
              )}
            </button>
          )}
        </VirtualList>
      </div>
    </>
  )
}
