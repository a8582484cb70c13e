/*
 * Shows the recycle bin in three levels: projects, the jobs of a project, and the results of a
 * job. The screen holds only the place and moves down by a tap or up by the back button. Each
 * place gets a `BinLevel` of its own through its key, so list, selection and dialogs start afresh
 * there. Within a level, the selection is handed to `BinQuestion`, and its answer decides whether
 * the selection ends.
 */
import { useEffect, useState } from 'react'
import { useLiveValue } from '../../core/liveValue'
import { logInfo } from '../../core/log'
import { strings } from '../../i18n/strings'
import type { Place } from '../../repositories/recycleBin'
import { ActionButton } from '../../ui/ActionButton'
import { BackBottomComponent } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import { ListRows, ListTools } from '../../ui/frames/SelectionList'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { IMAGE_CONSTANT } from '../../ui/images'
import { useNavigation } from '../../ui/navigation'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { BinListRow } from './BinListRow'
import { BinQuestion } from './BinQuestion'
import { createBinList, textsOf, titleOf } from './binList'
import styles from './RecycleBinScreen.module.css'

/**
 * Adds the screen to the known routes by merging with the interface there; undefined means that it
 * takes no parameters.
 */
declare module '../../ui/navigation' {
  interface Routes {
    RecycleBinScreen: undefined
  }
}

/** What was thrown away on this phone, and can come back or be deleted for good. */
export default function RecycleBinScreen() {
  const navigation = useNavigation()
  // The names that are set tell the level: none for projects, `ProjectName` for its jobs, both for
  // the results of a job. `left` is set only on the way up.
  const [{ place, left }, setLevel] = useState<{ place: Place; left?: string }>({ place: {} })
  const { ProjectName, ProfileName } = place

  // Goes up one level, and leaves the screen only from the top. From the results of "Floor 1" in
  // "Tower" it leads to the jobs of "Tower" with "Floor 1" as `left`, then to the projects with
  // "Tower".
  const goBack = () => {
    logInfo('Press back button and goBack.')
    if (ProfileName) setLevel({ place: { ProjectName }, left: ProfileName })
    else if (ProjectName) setLevel({ place: {}, left: ProjectName })
    else navigation.goBack()
  }
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={strings.RecycleBin_Screen.RecycleBin} />
      <BinLevel
        key={JSON.stringify(place)}
        place={place}
        left={left}
        onOpen={name =>
          setLevel({
            place: ProjectName ? { ProjectName, ProfileName: name } : { ProjectName: name },
          })
        }
      />
      <BackBottomComponent
        onclickBack={goBack}
        onclickHome={() => {
          logInfo('Press home button and go to home screen.')
          navigation.navigate('NewHomeScreen')
        }}
      />
    </CustomScreen>
  )
}

interface BinLevelProps {
  place: Place
  /** The row from which the user comes back. */
  left?: string
  /**
   * Called for projects and jobs only, since a row with a result has no button to open it.
   */
  onOpen: (name: string) => void
}

function BinLevel({ place, left, onOpen }: BinLevelProps) {
  const texts = strings.RecycleBin_Screen
  // Made once and never again for another `place`; this relies on the key that the screen sets.
  // Without that key, the rows of the former place would stay.
  const [list] = useState(() => createBinList(place))
  // Subscribes to the list, so that a change of the selection renders the level again and
  // `selection` below is up to date.
  const { selected } = useLiveValue(list.state)
  const [action, setAction] = useState<'restore' | 'delete'>()
  const [taken, setTaken] = useState<readonly string[]>([])
  // `void` drops the promise, because an effect may return nothing but a function that cleans up.
  useEffect(() => void list.load(), [list])

  const selection = list.selection()
  // Closes the question in any case. With no names taken, the selection ends; otherwise it stays
  // and the titles of those names are shown in an alert. The titles come from the selection as it
  // was when the question was answered, before the rows are loaded again.
  const finish = (namesTaken: readonly string[]) => {
    setAction(undefined)
    // For results it may be that of their job.
    const find = (taken: string) => selection.find(({ name }) => name === taken) ?? { name: taken }
    setTaken(namesTaken.map(name => titleOf(find(name))))
    // What could not come back stays selected.
    if (namesTaken.length === 0) list.leave()
    // Needed after both outcomes, as rows that came back or were deleted must disappear.
    void list.load()
  }
  const { title, search } = textsOf(place)
  return (
    <>
      <div className={styles.place}>
        <h2 data-testid="itemsTitle">{title}</h2>
        <p>{[place.ProjectName, place.ProfileName].filter(Boolean).join(' / ')}</p>
      </div>
      <ListTools list={list} searchText={search} allID="selectAllItems" />
      <main className={styles.content}>
        <ListRows
          list={list}
          none={{ icon: IMAGE_CONSTANT.Delete }}
          testID="recycleBinScreenContentList"
          isFirstSeen={({ name }) => name === left}
        >
          {row => (
            <BinListRow
              row={row}
              isSelected={selected.includes(row.name)}
              onToggle={() => list.toggle(row)}
              onPress={() => (selected.length > 0 ? list.toggle(row) : onOpen(row.name))}
            />
          )}
        </ListRows>
      </main>
      <div className={styles.foot}>
        <ActionButton
          label={texts.RESTORE}
          icon={IMAGE_CONSTANT.Restore}
          disabled={selection.length === 0}
          onPress={() => setAction('restore')}
          testID="recycleBinScreenrestoreEnable"
        />
        <ActionButton
          tag="negative"
          label={texts.DELETE}
          icon={IMAGE_CONSTANT.Delete}
          disabled={selection.length === 0}
          onPress={() => setAction('delete')}
          testID="recleleBinScreendeleteEnable"
        />
      </div>
      {action && (
        <BinQuestion
          action={action}
          place={place}
          names={selection.map(({ name }) => name)}
          onCancel={() => setAction(undefined)}
          onEnd={finish}
        />
      )}
      {taken.length > 0 && (
        <PopupModalComponent
          labelName={strings.ModalComponent.ALERT}
          descriptionName={`(${taken.join(', ')}) ${texts.ALREADYEXISTSINLOCAL}`}
          onpressOK={() => setTaken([])}
        />
      )}
    </>
  )
}
