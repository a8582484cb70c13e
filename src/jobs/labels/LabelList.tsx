/*
 * Draws a searchable list of labels in which a tap hands the name of the tapped label to the
 * caller. The search text is the only state held here, and it narrows the rows anew on each
 * render. The selected name comes from outside, so a tap changes the check mark only once the
 * caller passes the new name back in. A row also carries the icon of its status when it has one.
 */
import { useState } from 'react'
import { Status } from '../../core/constants'
import { strings } from '../../i18n/strings'
import { IMAGE_CONSTANT, type ImageSource } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import { SearchField } from '../../ui/SearchField'
import { VirtualList } from '../../ui/VirtualList'
import type { JobLabel } from './jobLabels'
import styles from './LabelList.module.css'

/**
 * Typed by Status, so that the compiler asks for an icon as soon as a status is added.
 */
const icons: Record<Status, ImageSource> = {
  [Status.PASS]: IMAGE_CONSTANT.TestResultPass,
  [Status.PASS_BORDER]: IMAGE_CONSTANT.TestResultPass,
  [Status.FAIL]: IMAGE_CONSTANT.TestResultFail,
  [Status.FAIL_BORDER]: IMAGE_CONSTANT.TestResultFail,
  [Status.INFO]: IMAGE_CONSTANT.InfoStatus,
}

interface LabelListProps {
  /**
   * Names should be unique, since they serve as the keys of the rows.
   */
  labels: readonly JobLabel[]
  selected: string
  onSelect: (label: string) => void
}

/** The labels of the job, with a search. */
export function LabelList({ labels, selected, onSelect }: LabelListProps) {
  const [search, setSearch] = useState('')
  const texts = strings.SaveAsBottomSheet
  // Both sides are put in lower case, so "a-1" finds "A-1". An empty search is contained in each
  // name and thus lists them all.
  const sought = search.toLowerCase()
  const found = labels.filter(({ LabelName }) => LabelName.toLowerCase().includes(sought))
  // Compares exactly, unlike the search: "a-1" does not mark "A-1".
  const isSelected = ({ LabelName }: JobLabel) => LabelName === selected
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
        <VirtualList
          rows={found}
          keyOf={({ LabelName }) => LabelName}
          subject={search}
          isFirstSeen={isSelected}
        >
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
