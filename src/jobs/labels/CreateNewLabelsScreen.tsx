/*
 * Lets the user choose how the labels of the current job come about, and edit the values of the
 * chosen kind. One draft is shared by all the parts: the cards write its type, the editor below
 * them works on its other values, and the print button reads labels from it. EditScreen receives
 * the same draft together with what saving, going back and going home should do. Each part
 * subscribes through useLiveValue to what it needs.
 */
import { useState } from 'react'
import { LabelSchemeType } from '../../core/constants'
import { useLiveValue } from '../../core/liveValue'
import { strings } from '../../i18n/strings'
import { ActionButton } from '../../ui/ActionButton'
import type { Draft } from '../../ui/frames/draft'
import { EditScreen } from '../../ui/frames/EditScreen'
import { IMAGE_CONSTANT } from '../../ui/images'
import { useNavigation } from '../../ui/navigation'
import { ProfileOptionCard } from '../../ui/ProfileOptionCard'
import { Section } from '../../ui/Section'
import { returnToJob } from '../returnToJob'
import { useJobCopy } from '../useJobCopy'
import styles from './CreateNewLabelsScreen.module.css'
import { ImportedLabels } from './ImportedLabels'
import { LabelListcomponent } from './LabelListcomponent'
import { countLabelsOf, labelsOf, openLabelScheme, type SchemeValues } from './labelScheme'
import { SimpleLabels } from './SimpleLabels'

declare module '../../ui/navigation' {
  interface Routes {
    /**
     * No parameters: the screen works on whichever job is the current one.
     */
    CreateNewLabels: undefined
  }
}

function SchemeTypes({ draft }: { draft: Draft<SchemeValues> }) {
  const type = useLiveValue(draft.state, ({ values }) => values.type)
  const texts = strings.CreateNewLabel
  // The type serves as key and test id of its card as well. A press changes the type alone, so a
  // range or an imported list is still in the draft when the user switches back.
  const cards: [LabelSchemeType, label: string, description: string][] = [
    [LabelSchemeType.SIMPLELABEL, texts.SIMPLELABEL, texts.SIMPLELABEL_DESC],
    [LabelSchemeType.IMPORTLABEL, texts.IMPORTLABEL, texts.IMPORTLABEL_DESC],
    [LabelSchemeType.ADHOCLABEL, texts.ADHOCLABEL, texts.ADHOCLABEL_DESC],
  ]
  return (
    <Section title={texts.LABELSCHEMETYPE}>
      <div role="radiogroup" aria-label={texts.LABELSCHEMETYPE} className={styles.types}>
        {cards.map(([value, label, description]) => (
          <ProfileOptionCard
            key={value}
            label={label}
            description={description}
            selected={type === value}
            onPress={() => draft.change({ type: value })}
            testID={value}
          />
        ))}
      </div>
    </Section>
  )
}

/** Prints labels as they are on the screen, saved or not. */
function PrintButton({ draft }: { draft: Draft<SchemeValues> }) {
  // The labels as they were when the button was pressed; undefined means that the list is closed.
  const [printed, setPrinted] = useState<readonly string[]>()
  // While a range is typed the buttons stay where they are.
  const isShown = useLiveValue(
    draft.state,
    ({ values }) => values.type === LabelSchemeType.SIMPLELABEL || countLabelsOf(values) > 0,
  )
  if (!isShown) return null
  const open = () => {
    // Read at the moment of the press. The subscription above yields only a boolean, so typing in
    // a range does not render the button anew for each letter.
    const labels = labelsOf(draft.state.read().values)
    // With nothing to print, the draft is examined so that the user learns why: a range from
    // A-0001 to Rack-3, for example, brings up the message about start and end not matching.
    if (labels.length > 0) setPrinted(labels)
    else draft.examine()
  }
  return (
    <>
      <ActionButton
        tag="negative"
        icon={IMAGE_CONSTANT.Printer}
        label={strings.CreateNewLabel.PRINT}
        onPress={open}
        testID="PrintScheme"
      />
      {printed && (
        <LabelListcomponent optionalLabelData={printed} cancelBtn={() => setPrinted(undefined)} />
      )}
    </>
  )
}

/** How the cables of the current job are named. */
export default function CreateNewLabelsScreen() {
  const navigation = useNavigation()
  const draft = useJobCopy(openLabelScheme)
  // Decides which editor is mounted below; ad hoc labels have no values to edit and get none.
  // Switching unmounts the other editor and drops its local state, such as the remark on what an
  // import left out, while the draft keeps the values.
  const type = useLiveValue(draft.state, ({ values }) => values.type)
  const { LABELSCHEMETITLE, LABELSCHEMESUBTITLE } = strings.Labels
  // Saving and going back both end at the job, so they share this function; going back and going
  // home share the question in the same way.
  const open = () => returnToJob(navigation)
  const question = { title: LABELSCHEMETITLE, text: LABELSCHEMESUBTITLE }
  return (
    <EditScreen
      title={strings.CreateNewLabel.LABELSOURCE}
      draft={draft}
      save={{ text: strings.CreateNewLabel.SAVE, open, beside: <PrintButton draft={draft} /> }}
      back={{
        log: 'Moved from Create labels screen to ProfileDetailsScreen screen',
        open,
        question,
      }}
      home={{ log: 'Moved from  Create labels screen to home screen', question }}
      failureText={strings.Alert.SOMETHINGWASWRONGYOURLABELVALUEISNOTCHANGED}
    >
      <SchemeTypes draft={draft} />
      {type === LabelSchemeType.SIMPLELABEL && <SimpleLabels draft={draft} />}
      {type === LabelSchemeType.IMPORTLABEL && <ImportedLabels draft={draft} />}
    </EditScreen>
  )
}
