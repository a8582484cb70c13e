import { type ReactNode, useCallback } from 'react'
import { useLiveValue } from '../../core/liveValue'
import { strings } from '../../i18n/strings'
import { BackBottomComponent } from '../BottomBar'
import { CheckboxWithText } from '../CheckboxWithText'
import { CustomScreen } from '../CustomScreen'
import { classNames } from '../classNames'
import { HeaderComponent, type HeaderComponentProps } from '../HeaderComponent'
import { IMAGE_CONSTANT } from '../images'
import { Menu, MenuIcon, MenuOption, MenuOptions, MenuTrigger } from '../Menu'
import type { NoticeProps } from '../Notice'
import { useFocusEffect } from '../navigation'
import { Picture } from '../Picture'
import { PullToRefresh } from '../PullToRefresh'
import { ScreenActionFab } from '../ScreenActionFab'
import { SearchField } from '../SearchField'
import { VirtualList } from '../VirtualList'
import { ListOrder } from './ListOrder'
import { NoRows } from './NoRows'
import type { RowAction, RowList } from './rowList'
import styles from './SelectionList.module.css'

/** How the rows of a list look, apart from their names. */
interface RowLook<Row> {
  /** The one that the user works with. */
  isCurrent?: (row: Row) => boolean
  /** At the left of the name. */
  icon?: (row: Row) => ReactNode
  /** In place of the name. */
  text?: (row: Row) => ReactNode
  /** At the right of the name. */
  signs?: (row: Row) => ReactNode
}

/** Test identifiers of what is another thing on each screen. */
interface Identifiers {
  list: string
  row: string
  box: string
  all: string
  button: string
}

interface SelectionListProps<Row> {
  list: RowList<Row>
  /** One of another kind gets what belongs at its right end. */
  header: HeaderComponentProps | ((end: ReactNode) => ReactNode)
  /** Stands in the empty search field; without it there is none. */
  searchText?: string
  look: RowLook<Row>
  ids: Identifiers
  /** Of a list without any rows. */
  none?: Partial<Pick<NoticeProps, 'icon' | 'action' | 'text'>>
  onOpen?: (row: Row) => void
  /** While rows are being selected, Back only ends that. */
  onBack: () => void
  /** Home ends the selection too, but is told first. */
  onHome: () => void
  /** Questions about the selection. */
  children?: ReactNode
}

/** A screen that lists things, opens one by a tap, and has a menu of what can be done with them. */
export function SelectionList<Row>({
  list,
  header,
  searchText,
  look,
  ids,
  none,
  onOpen,
  onBack,
  onHome,
  children,
}: SelectionListProps<Row>) {
  const { action } = useLiveValue(list.state)
  useFocusEffect(
    useCallback(() => {
      list.leave()
      void list.load()
    }, [list]),
  )
  const { isReady, isAllowed } = list.readiness()
  const menu = !action && <ActionMenu list={list} />
  return (
    <CustomScreen isSafe>
      {typeof header === 'function' ? (
        header(menu && <span className={styles.menu}>{menu}</span>)
      ) : (
        <HeaderComponent {...header} profile={action?.label() ?? header.profile}>
          {menu}
        </HeaderComponent>
      )}
      <ListTools
        list={list}
        searchText={searchText}
        allID={action?.takes === 'several' ? ids.all : undefined}
      />
      <main className={styles.content}>
        <ListRows
          list={list}
          className={isReady && styles.underButton}
          testID={ids.list}
          none={none}
          isFirstSeen={look.isCurrent}
        >
          {row => <ListRow list={list} row={row} look={look} ids={ids} onOpen={onOpen} />}
        </ListRows>
        {action && (
          <ScreenActionFab
            visible={isReady}
            icon={action.icon}
            label={action.label()}
            disabledStyleOnly={!isAllowed}
            onPress={() => list.run()}
            testID={ids.button}
          />
        )}
      </main>
      <BackBottomComponent
        onclickBack={() => (action === list.table.only ? onBack() : list.leave())}
        onclickHome={() => {
          onHome()
          list.leave()
        }}
      />
      {children}
    </CustomScreen>
  )
}

interface ListRowsProps<Row> extends Pick<SelectionListProps<Row>, 'list' | 'none'> {
  testID: string
  className?: string | false
  /** The list opens where this row stands. */
  isFirstSeen?: (row: Row) => boolean
  children: (row: Row) => ReactNode
}

/** The rows that are searched for, or why there are none. */
export function ListRows<Row>({
  list,
  none,
  testID,
  className,
  isFirstSeen,
  children,
}: ListRowsProps<Row>) {
  const { isMissing, isRefreshing, search, order, isDescending, filters } = useLiveValue(list.state)
  const rows = list.shown()
  const clearSearch = { label: strings.home_Autotest.MPOCLEAR, onPress: () => list.showAll() }
  const isNarrowed = search !== '' || filters.length > 0
  const subject = [search, order?.label, isDescending, ...filters.map(({ label }) => label())]
  return (
    <PullToRefresh
      className={classNames(styles.list, className)}
      isRefreshing={isRefreshing}
      onRefresh={() => void list.refresh()}
      testID={testID}
    >
      {rows.length === 0 && (
        <div className={styles.empty}>
          <NoRows
            rows={isMissing ? null : list.state.read().rows}
            onRetry={() => void list.load()}
            none={{ icon: IMAGE_CONSTANT.Search, ...(isNarrowed ? { action: clearSearch } : none) }}
          />
        </div>
      )}
      <VirtualList
        rows={rows}
        keyOf={list.table.keyOf}
        subject={subject.join()}
        isFirstSeen={isFirstSeen}
      >
        {children}
      </VirtualList>
    </PullToRefresh>
  )
}

function ActionMenu<Row>({ list }: { list: RowList<Row> }) {
  const actions = list.offered()
  if (actions.length === 0) return null
  return (
    <Menu>
      <MenuTrigger aria-label={actions.map(({ label }) => label()).join(', ')} testID="MenuBtn">
        <Picture source={IMAGE_CONSTANT.MoreOptions} size={24} />
      </MenuTrigger>
      <MenuOptions>
        {actions.map(action => (
          <ActionOption key={action.label()} list={list} action={action} />
        ))}
      </MenuOptions>
    </Menu>
  )
}

/** A widget of its own: only an open menu looks through all rows. */
const ActionOption = <Row,>({ list, action }: { list: RowList<Row>; action: RowAction<Row> }) => (
  <MenuOption
    disabled={!list.canStart(action)}
    onSelect={() => list.start(action)}
    testID={action.testID}
  >
    <MenuIcon source={action.icon} />
    {action.label()}
  </MenuOption>
)

interface ListToolsProps<Row> extends Pick<SelectionListProps<Row>, 'list' | 'searchText'> {
  /** Of the box that selects all rows, where several can be selected. */
  allID?: string
}

/** Searches, selects and sorts the rows below it. */
export function ListTools<Row>({ list, searchText, allID }: ListToolsProps<Row>) {
  const { search, isDescending, action } = useLiveValue(list.state)
  const texts = strings.ProjectList_screen
  const hasOwnOrders = list.table.orders !== undefined
  return (
    <div className={styles.tools}>
      {searchText && (
        <SearchField
          value={search}
          onChangeText={text => list.search(text)}
          placeholder={searchText}
          testID="SearchBarInput"
        />
      )}
      {hasOwnOrders && <ListOrder list={list} />}
      {(action || !hasOwnOrders) && (
        <div className={styles.bar}>
          {allID && list.shown().length > 0 && (
            <CheckboxWithText
              isChecked={list.areAllSelected()}
              onPress={() => list.toggleAll()}
              label={texts.SELECTPROJECT}
              testID={allID}
            />
          )}
          {hasOwnOrders ? (
            <span className={styles.action}>{action?.label()}</span>
          ) : (
            <button
              type="button"
              className={styles.order}
              onClick={() => list.turnOrder()}
              data-testid="SortingToggleBtn"
            >
              {isDescending ? texts.SORTZTOA : texts.SORTATOZ}
              <Picture
                source={isDescending ? IMAGE_CONSTANT.SortDown : IMAGE_CONSTANT.SortUp}
                size={18}
              />
            </button>
          )}
        </div>
      )}
    </div>
  )
}

interface ListRowProps<Row> {
  list: RowList<Row>
  row: Row
  look: RowLook<Row>
  ids: Identifiers
  onOpen?: (row: Row) => void
}

function ListRow<Row>({ list, row, look, ids, onOpen }: ListRowProps<Row>) {
  const { action, selected } = list.state.read()
  const isSelected = selected.includes(list.table.keyOf(row))
  const isSelecting = action !== undefined
  const isCurrent = look.isCurrent?.(row)
  return (
    <button
      type="button"
      aria-pressed={isSelecting ? isSelected : undefined}
      aria-current={isCurrent || undefined}
      disabled={!list.canSelect(row)}
      className={classNames(styles.row, isSelected && styles.selected)}
      onClick={() => (isSelecting ? list.toggle(row) : onOpen?.(row))}
      data-testid={ids.row}
    >
      {isSelecting && (
        <span className={styles.box} data-testid={ids.box}>
          {isSelected && <Picture source={IMAGE_CONSTANT.Check} size={16} tint="currentcolor" />}
        </span>
      )}
      {look.icon?.(row)}
      {look.text?.(row) ?? <span className={styles.name}>{list.table.nameOf(row)}</span>}
      {look.signs?.(row)}
      {!isSelecting && <Picture source={IMAGE_CONSTANT.NewRightArrow} size={18} />}
    </button>
  )
}
