import { useState } from 'react'
import { logInfo } from '../../core/log'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { listArchives, unarchiveProject } from '../../repositories/archiving'
import { RowList } from '../../ui/frames/rowList'
import { SelectionList } from '../../ui/frames/SelectionList'
import { useWork } from '../../ui/frames/useWork'
import { IMAGE_CONSTANT } from '../../ui/images'
import { useNavigation } from '../../ui/navigation'
import { workThrough } from '../workThrough'

declare module '../../ui/navigation' {
  interface Routes {
    ArchiveProjectList: undefined
  }
}

const ids = {
  list: 'archiveList',
  row: 'archivedProject',
  box: 'archivedProjectBox',
  all: 'selectAllArchives',
  button: 'UnarchiveBtn',
}

const itself = (name: string): string => name

const createArchiveList = (unarchive: (names: readonly string[]) => void): RowList<string> =>
  new RowList<string>({
    keyOf: itself,
    nameOf: itself,
    load: listArchives,
    actions: [],
    only: {
      label: () => strings.ProjectArchive.UNARCHIVEBTN,
      icon: IMAGE_CONSTANT.UnArchivesIcon,
      takes: 'several',
      run: unarchive,
    },
    log: {
      search: 'Filter archived project name.',
      sort: 'Sorting archived project name.',
      select: 'Selected and unselect project.',
      notLoaded: 'Error reading directory:',
    },
  })

async function unarchive(...[name, watch]: Parameters<typeof unarchiveProject>) {
  const isDone = await unarchiveProject(name, watch)
  return isDone ? undefined : strings.RecycleBin_Screen.ALREADYEXISTSINLOCAL
}

/** The projects that were archived, which can come back. */
export default function ArchiveProjectListScreen() {
  const navigation = useNavigation()
  const texts = strings.ProjectArchive
  const end = () => {
    list.leave()
    void list.load()
  }
  const { notice, carryOut } = useWork(end, { title: texts.UNARCHIVEBTN, canCancel: true })
  const unarchiveAll = (names: readonly string[]) =>
    carryOut(async (tell, cancelled) => {
      const faults = await workThrough(names, unarchive)(tell, cancelled)
      if (faults) return faults
      const { PROJECTUNARCHIVEDSUCCESSFULLY } = strings.ProjectList_screen
      ToastService.show(PROJECTUNARCHIVEDSUCCESSFULLY, 'success', ToastTime.LONG)
      navigation.navigate('ProjectListScreen')
    })
  const [list] = useState(() => createArchiveList(names => void unarchiveAll(names)))
  return (
    <SelectionList
      list={list}
      header={{ title: texts.ARCHIVETITLE }}
      searchText={strings.ProjectList_screen.SearchPlaceHolder}
      look={{}}
      ids={ids}
      none={{ icon: IMAGE_CONSTANT.ArchivesIcon, text: texts.NOARCHIVE }}
      onBack={() => {
        logInfo('Press back button and goBack.')
        navigation.goBack()
      }}
      onHome={() => {
        logInfo('Press home button and go to home screen.')
        navigation.navigate('NewHomeScreen')
      }}
    >
      {notice}
    </SelectionList>
  )
}
