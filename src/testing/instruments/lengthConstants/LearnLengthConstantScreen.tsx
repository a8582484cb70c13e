/*
 * Shows the length constant of each copper pair, lets the user edit or measure the constants, and
 * saves them for the job. One LearnedLengths is shared by the table, the known length card and the
 * notice, so a measurement started in the card reaches the other two through its state. Saving
 * leaves the screen only on success; failures appear as news in a popup. Without a tester a hint
 * is added, but table and save button stay in use.
 */
import { useCallback, useRef, useState } from 'react'
import { CurrentDeviceInfo } from '../../../core/current'
import { useLiveValue } from '../../../core/liveValue'
import { useCurrent } from '../../../core/readers'
import { ToastService, ToastTime } from '../../../core/toastService'
import { DEFAULT_PAIR_CONFIG } from '../../../drivers/copperPairs'
import { strings } from '../../../i18n/strings'
import { formatString } from '../../../i18n/texts'
import { NoTester } from '../../../tester/NoTester'
import { ActionButton } from '../../../ui/ActionButton'
import { BackBottomComponent } from '../../../ui/BottomBar'
import { CustomScreen } from '../../../ui/CustomScreen'
import { HeaderComponentWithProjectAndProfile } from '../../../ui/HeaderComponentWithProjectAndProfile'
import { KeyboardAwareScrollContainer } from '../../../ui/KeyboardAwareScrollContainer'
import { useFocusEffect, useNavigation } from '../../../ui/navigation'
import { PopupModalComponent } from '../../../ui/PopupModalComponent'
import { Section } from '../../../ui/Section'
import { KnownLength } from './KnownLength'
import styles from './LearnLengthConstantScreen.module.css'
import { isConstantWrong, LearnedLengths, readCapacitances, readPairsOfJob } from './learnedLengths'
import { PairRow } from './PairRow'

declare module '../../../ui/navigation' {
  interface Routes {
    LearnLengthConstantScreen: undefined
  }
}

/**
 * Rows follow the fixed list of pairs. A pair's index, not its id, finds its reading and tells
 * whether it belongs to the job; pairs outside the job are shown but cannot be edited. Before
 * there are readings, each row gets undefined.
 */
function PairTable({ learned }: { learned: LearnedLengths }) {
  const readings = useCurrent(readCapacitances)
  const ofJob = useCurrent(readPairsOfJob)
  const texts = strings.LearnLengthConstant
  return (
    <Section>
      <div className={styles.pairs}>
        <span className={styles.head}>{texts.PAIR}</span>
        <span className={styles.head}>{formatString(texts.CONSTANT, 'm')}</span>
        <span className={styles.head}>{texts.MEASUREDLENGTH}</span>
        {DEFAULT_PAIR_CONFIG.map(({ id, label, index }) => (
          <PairRow
            key={id}
            learned={learned}
            id={id}
            label={label.replace('Pair ', '')}
            reading={readings?.[index]}
            isEditable={ofJob.includes(index)}
          />
        ))}
      </div>
    </Section>
  )
}

/**
 * Stays open until OK calls settle(), as it is drawn for as long as the state holds news.
 */
function LearningNotice({ learned }: { learned: LearnedLengths }) {
  const news = useLiveValue(learned.state, state => state.news)
  if (!news) return null
  const texts = strings.LearnLengthConstant
  // Keyed by the kind of news, so a new kind needs an entry here, or there is no pair to unpack
  // below. Only some news carries a text of its own, hence the test before it is read.
  const notices = {
    notMeasured: [texts.MEASUREMENTFAILED, 'text' in news ? news.text : ''],
    notSaved: [texts.SAVEFAILED, texts.SAVEFAILED_MSG],
    noJob: [texts.NOPROFILE, texts.NOPROFILE_MSG],
  }
  const [title, text] = notices[news.kind]
  return (
    <PopupModalComponent
      labelName={title}
      descriptionName={text}
      onpressOK={() => learned.settle()}
    />
  )
}

/** How many picofarads a metre of the job's cable has, by which testers measure its length. */
export default function LearnLengthConstantScreen() {
  const navigation = useNavigation()
  // Kept for the life of the screen: a new object for each render would lose what was typed and
  // measured.
  const [learned] = useState(() => new LearnedLengths())
  // useCallback keeps the function the same between renders, so that a render alone gives the
  // focus effect no reason to enter again.
  useFocusEffect(useCallback(() => learned.enter(), [learned]))
  const isConnected = useCurrent(() => CurrentDeviceInfo.IsConnected === true)
  // A single wrong constant blocks saving for all pairs, as they are saved together.
  const { isSaving, isWrong } = useLiveValue(learned.state, state => ({
    isSaving: state.isSaving,
    isWrong: Object.values(state.texts).some(isConstantWrong),
  }))
  // Marks the end of the scrolled content. Once a measurement has begun, the page scrolls down to
  // it.
  const end = useRef<HTMLDivElement>(null)
  const texts = strings.LearnLengthConstant
  const save = async () => {
    // Without success there is neither toast nor navigation, so the user stays with the typed
    // constants and can try again.
    if (!(await learned.save())) return
    ToastService.show(texts.SAVESUCCESS_MSG, 'success', ToastTime.SHORT)
    // The user may have left meanwhile.
    if (navigation.isFocused()) navigation.goBack()
  }
  return (
    <CustomScreen isSafe>
      <HeaderComponentWithProjectAndProfile />
      <main className={styles.content} data-testid="LearnLengthConstantScreen">
        <KeyboardAwareScrollContainer>
          <div className={styles.cards}>
            {/* The constants are those of a metre, whichever unit the user has chosen. */}
            <Section title={formatString(texts.TITLE, strings.UnitsDropDownOptions.METER)}>
              <p className={styles.help}>{texts.HELPTEXT}</p>
            </Section>
            <PairTable learned={learned} />
            {!isConnected && <NoTester />}
            <KnownLength
              learned={learned}
              onMeasured={() => end.current?.scrollIntoView({ behavior: 'smooth' })}
            />
            <div ref={end} />
          </div>
        </KeyboardAwareScrollContainer>
        <div className={styles.save}>
          <ActionButton
            label={texts.SAVECONSTANTS}
            isLoading={isSaving}
            disabled={isWrong}
            onPress={save}
            testID="SaveConstants"
          />
        </div>
      </main>
      <BackBottomComponent
        onclickBack={() => navigation.goBack()}
        onclickHome={() => navigation.reset({ index: 0, routes: [{ name: 'NewHomeScreen' }] })}
      />
      <LearningNotice learned={learned} />
    </CustomScreen>
  )
}
