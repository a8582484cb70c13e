import { type ReactElement, type ReactNode, useRef, useState } from 'react'
import { useLiveValue } from '../../core/liveValue'
import { logInfo } from '../../core/log'
import { ActionButton } from '../ActionButton'
import { BackBottomComponent } from '../BottomBar'
import { CustomScreen } from '../CustomScreen'
import { HeaderComponent } from '../HeaderComponent'
import type { ImageSource } from '../images'
import { KeyboardAwareScrollContainer } from '../KeyboardAwareScrollContainer'
import { useNavigation } from '../navigation'
import { PopupModalComponent } from '../PopupModalComponent'
import { Spinner } from '../Spinner'
import { DraftNews } from './DraftNews'
import { DoneKey } from './doneKey'
import type { Draft } from './draft'
import styles from './EditScreen.module.css'

interface Question {
  title: string
  text: string
}

/** A way out of the screen. */
interface Exit {
  log: string
  /** Asked before changes are given up. */
  question?: Question
  /** What the draft began with is given up as well, so the question is always asked. */
  losesDraft?: boolean
}

interface EditScreenProps<T extends object> {
  /** A text, or a header of the screen's own. */
  title: string | ReactElement
  draft: Draft<T>
  children: ReactNode
  /** The button that saves, and where that leads. Without it, leaving the screen saves. */
  save?: {
    text: string
    open: () => void
    beside?: ReactNode
    /** Of a button beside it that does what the way back does. */
    cancelText?: string
    /** The done key of the phone's keyboard saves too. */
    isOnDoneKey?: boolean
    icon?: ImageSource
    isDisabled?: boolean
  }
  /** `open` leads elsewhere than to the screen before. */
  back: Exit & { open?: () => void }
  home: Exit
  /** Said when the changes could not be written. */
  failureText: string
}

/** A screen on which a record is changed. */
export function EditScreen<T extends object>({
  title,
  draft,
  children,
  save,
  back,
  home,
  failureText,
}: EditScreenProps<T>) {
  const navigation = useNavigation()
  const isSaving = useLiveValue(draft.state, state => state.isSaving)
  const [question, setQuestion] = useState<Question>()
  const openTarget = useRef(() => {})
  const content = useRef<HTMLElement>(null)

  const openBack = back.open ?? (() => navigation.goBack())

  /** Once a popup has gone, which keeps the focus from what lies beneath it. */
  const focusFault = () =>
    requestAnimationFrame(() => {
      const name = draft.state.read().faults[0]?.field
      content.current?.querySelector<HTMLElement>(`[name="${String(name)}"]`)?.focus()
    })
  const openWhenSaved = async (open: () => void, saving: Promise<boolean>) => {
    openTarget.current = open
    const isSaved = await saving
    // Something else may have led the user away meanwhile.
    if (!navigation.isFocused()) return
    if (isSaved) open()
    else focusFault()
  }
  const leave = (exit: Exit, open: () => void) => {
    // Elsewhere nobody would be told that the changes are not saved.
    if (isSaving) return
    logInfo(exit.log)
    if (!save) return openWhenSaved(open, draft.saveChanges())
    if (!exit.question || !(exit.losesDraft || draft.isChanged())) return open()
    openTarget.current = open
    setQuestion(exit.question)
  }
  const finishByKeyboard = () => {
    // Leaving the field tidies its value.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    if (save) void openWhenSaved(save.open, draft.save())
    else void openWhenSaved(openBack, draft.saveChanges())
  }
  const hasDoneKey = !save || save.isOnDoneKey
  return (
    <CustomScreen isSafe>
      {typeof title === 'string' ? <HeaderComponent title={title} /> : title}
      <DoneKey value={hasDoneKey ? finishByKeyboard : undefined}>
        <main ref={content} className={styles.content} inert={isSaving} data-testid="EditScreen">
          <KeyboardAwareScrollContainer>
            <div className={styles.cards}>{children}</div>
          </KeyboardAwareScrollContainer>
          {save && (
            <div className={styles.save}>
              {save.beside}
              {save.cancelText && (
                <ActionButton
                  tag="negative"
                  label={save.cancelText}
                  onPress={() => leave(back, openBack)}
                  testID="CancelButton"
                />
              )}
              <ActionButton
                label={save.text}
                icon={save.icon}
                disabled={save.isDisabled}
                isLoading={isSaving}
                onPress={() => openWhenSaved(save.open, draft.save())}
                testID="SaveButton"
              />
            </div>
          )}
        </main>
      </DoneKey>
      {isSaving && !save && (
        <div className={styles.saving}>
          <Spinner size={32} />
        </div>
      )}
      <BackBottomComponent
        onclickBack={() => leave(back, openBack)}
        onclickHome={() => leave(home, () => navigation.navigate('NewHomeScreen'))}
      />
      <DraftNews
        draft={draft}
        failureText={failureText}
        onSettle={focusFault}
        onGiveUp={save ? undefined : () => openTarget.current()}
      />
      {question && (
        <PopupModalComponent
          labelName={question.title}
          descriptionName={question.text}
          onpressOK={() => {
            setQuestion(undefined)
            openTarget.current()
          }}
          onpressCancel={() => setQuestion(undefined)}
        />
      )}
    </CustomScreen>
  )
}
