/*
 * Replaces the label list of the draft by one from a file and shows what has come of it. The
 * button opens a hint about the format, and confirming that starts documentPicker, which picks a
 * file, has readLabelFile turn it into labels and writes them to the draft. The list itself lives
 * in the draft; the local state holds only the open hint, the reason for a refusal and the last
 * import with its omissions.
 */
import { useState } from 'react'
import { LogCategory } from '../../core/constants'
import { useLiveValue } from '../../core/liveValue'
import { logError } from '../../core/log'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { platform } from '../../platform/platform'
import { ActionButton } from '../../ui/ActionButton'
import type { Draft } from '../../ui/frames/draft'
import { IMAGE_CONSTANT } from '../../ui/images'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { Remark } from '../../ui/Remark'
import { Section } from '../../ui/Section'
import { VirtualList } from '../../ui/VirtualList'
import styles from './CreateNewLabelsScreen.module.css'
import {
  type ImportedLabels as Imported,
  labelFileKinds,
  RefusedLabels,
  readLabelFile,
} from './labelImport'
import type { SchemeValues } from './labelScheme'

const complain = (text: string) => ToastService.show(text, 'error', ToastTime.LONG)

/** What a list lacks of its file. */
function describeOmissions({ heading, repeated }: Imported): string {
  const { HEADINGLEFTOUT, REPEATEDLEFTOUT } = strings.CreateNewLabel
  const remarks = []
  if (heading) remarks.push(formatString(HEADINGLEFTOUT, heading))
  if (repeated > 0) remarks.push(formatString(REPEATEDLEFTOUT, repeated))
  // With neither a heading nor repeated labels this is an empty string, which counts as false
  // below and hides the remark.
  return remarks.join(' ')
}

/** Shows what a file must look like before it is asked for. */
const FormatHint = ({ onImport, onClose }: { onImport: () => void; onClose: () => void }) => (
  <PopupModalComponent
    labelName={strings.CreateNewLabel.LABELSCHEMETYPE}
    descriptionView={
      <>
        <p>{strings.CreateNewLabel.FORMATNOTE}</p>
        <p className={styles.sample}>{'A-0001\nA-0002\nA-0003'}</p>
      </>
    }
    okButtonText={strings.CreateNewLabel.IMPORT}
    onpressOK={onImport}
    onpressCancel={onClose}
  />
)

/** A list from a file. */
export function ImportedLabels({ draft }: { draft: Draft<SchemeValues> }) {
  const { listName, labels } = useLiveValue(draft.state, ({ values }) => values)
  const [isHintOpen, setHintOpen] = useState(false)
  // The empty string means that there is no refusal to show.
  const [refusal, setRefusal] = useState('')
  const [imported, setImported] = useState<Imported>()
  // Compares the arrays themselves, not their contents: the remark stands only while the draft
  // holds the very list of the last import. Once the draft has another list, or after this
  // component has been mounted anew, nothing is said about omissions.
  const omissions = imported?.labels === labels && describeOmissions(imported)
  const texts = strings.CreateNewLabel

  const documentPicker = async () => {
    // Closed first, so that the hint is gone whether the picking succeeds, fails or is cancelled.
    setHintOpen(false)
    try {
      const file = await platform.filePicker.pick(labelFileKinds)
      // Without a file the user is told of the cancellation, and the list in the draft stays.
      if (!file) return complain(strings.Toast.FILESELECTIONCANCELLED)
      // Must come before both changes below: when it throws, the draft and the remark keep the
      // earlier import. After a good file with B 1 and B 2, a refused one leaves those two labels
      // in place.
      const found = await readLabelFile(file)
      setImported(found)
      // Passes on the same array that was just kept as `imported`; a copy would make the
      // comparison above fail and hide the remark.
      draft.change({ listName: found.name, labels: found.labels })
    } catch (error) {
      logError('Error picking document in master database', LogCategory.ACTION, error)
      // A refusal carries its own text for the user and stays in a popup until it is confirmed.
      // Other failures get a general toast, and both kinds are logged.
      if (error instanceof RefusedLabels) setRefusal(error.message)
      else complain(strings.Toast.THEREISSOMEERRORINPICKINGLABELFILE)
    }
  }
  return (
    <>
      <div className={styles.import}>
        <ActionButton
          tag={labels.length > 0 ? 'negative' : 'positive'}
          icon={IMAGE_CONSTANT.Docs}
          label={texts.SELECTLABELLISTCSVFILE}
          onPress={() => setHintOpen(true)}
          testID="SelectLabelFile"
        />
      </div>
      {omissions && <Remark testID="ImportOmissions">{omissions}</Remark>}
      {labels.length > 0 && (
        <Section>
          <p className={styles.file}>
            {texts.LABELLISTCSVFILE}
            <strong>{listName}</strong>
          </p>
          <p className={styles.file}>
            {strings.ProfileDetailsScreen.LABEL}
            <strong data-testid="LabelCount">{labels.length.toLocaleString()}</strong>
          </p>
          <div className={styles.labels} data-testid="ImportedLabels">
            <VirtualList rows={labels} keyOf={label => label} subject={labels}>
              {label => <p className={styles.label}>{label}</p>}
            </VirtualList>
          </div>
        </Section>
      )}
      {isHintOpen && <FormatHint onImport={documentPicker} onClose={() => setHintOpen(false)} />}
      {refusal && (
        <PopupModalComponent
          labelName={strings.LABLESCHEME.ALERTTITLE}
          descriptionName={refusal}
          onpressOK={() => setRefusal('')}
        />
      )}
    </>
  )
}
