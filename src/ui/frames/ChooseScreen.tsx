import { type ReactNode, useEffect, useState } from 'react'
import { getCurrentJobKey } from '../../core/currentProfile'
import { logInfo } from '../../core/log'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { BackBottomComponent } from '../BottomBar'
import { CustomScreen } from '../CustomScreen'
import { FitText } from '../FitText'
import { HeaderComponent } from '../HeaderComponent'
import { IMAGE_CONSTANT } from '../images'
import type { NoticeProps } from '../Notice'
import { useNavigation } from '../navigation'
import { Section } from '../Section'
import { ChoiceList, type ChoiceRow } from './ChoiceList'
import styles from './ChooseScreen.module.css'
import { CurrentChoice, type CurrentChoiceProps } from './CurrentChoice'
import { NoRows } from './NoRows'
import { useChoosing } from './useChoosing'

interface ChooseScreenProps<Row> {
  title: string
  /** What holds now. */
  current?: CurrentChoiceProps
  heading?: string
  /** Finds what can be chosen for the current job. */
  load: () => Promise<readonly Row[]>
  /** Said when it cannot be found. */
  notFoundText?: string
  /** Shown when there is none, with what leads on; otherwise that is the way back. */
  none?: Pick<NoticeProps, 'text' | 'action'>
  row: ChoiceRow<Row>
  /** Opens the next choice, or carries this one out and leaves. */
  onChoose: (row: Row) => void | Promise<void>
  /** Said when the choice could not be carried out. */
  failureText?: string
  /** What the log says when the user leaves. */
  log: { back: string; home: string }
  /** Questions about a choice. */
  children?: ReactNode
}

/** The rows once they are there; null when they cannot be found. */
type Found<Row> = readonly Row[] | null | undefined

/** Looks for the rows once, and again when the answer's second part is called. */
function useRows<Row>(load: () => Promise<readonly Row[]>): [Found<Row>, () => void] {
  const [rows, setRows] = useState<Found<Row>>()
  const [attempt, setAttempt] = useState(1)
  // Another job may become current, and have other rows.
  const job = useCurrent(getCurrentJobKey)

  // biome-ignore lint/correctness/useExhaustiveDependencies: `load` is another function at each drawing
  useEffect(() => {
    let isWanted = true
    const show = (found: Found<Row>) => isWanted && setRows(found)
    show(undefined)
    load().then(show, () => show(null))
    return () => {
      isWanted = false
    }
  }, [job, attempt])
  return [rows, () => setAttempt(attempt + 1)]
}

/** A screen on which one thing is chosen from a list. A choice in several steps has one for each. */
export function ChooseScreen<Row>({
  title,
  current,
  heading,
  load,
  notFoundText,
  none,
  row,
  onChoose,
  failureText = strings.MasterDataScreen.SOMETHINGWENTWRONG,
  log,
  children,
}: ChooseScreenProps<Row>) {
  const navigation = useNavigation()
  const [rows, retry] = useRows(load)
  const { choose, busy, problem } = useChoosing(onChoose, failureText)
  const leave = (text: string, open: () => void) => {
    // Elsewhere nobody would be told that the choice has failed.
    if (busy !== undefined) return
    logInfo(text)
    open()
  }
  const goBack = () => leave(log.back, () => navigation.goBack())
  const goHome = () => leave(log.home, () => navigation.navigate('NewHomeScreen'))
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={title} />
      <main className={styles.content}>
        {current && <CurrentChoice {...current} />}
        {rows?.length ? (
          <Section
            title={
              heading && (
                <FitText lines={2} smallest={0.8}>
                  {heading}
                </FitText>
              )
            }
          >
            <ChoiceList rows={rows} row={row} onChoose={choose} busyRow={busy} />
          </Section>
        ) : (
          <NoRows
            rows={rows}
            notFoundText={notFoundText}
            onRetry={retry}
            none={{
              icon: IMAGE_CONSTANT.Warning,
              action: { label: strings.ModalComponent.BACK, onPress: goBack },
              ...none,
            }}
          />
        )}
      </main>
      <BackBottomComponent onclickBack={goBack} onclickHome={goHome} />
      {children}
      {problem}
    </CustomScreen>
  )
}
