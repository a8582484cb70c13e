import { useEffect, useState } from 'react'
import type { ProjectProfileModel } from '../../core/records'
import { strings } from '../../i18n/strings'
import { isLabelInRange, type JobLabel, loadJobLabels } from '../../jobs/labels/jobLabels'
import { LabelListcomponent } from '../../jobs/labels/LabelListcomponent'
import { LabelPicker } from '../../jobs/labels/LabelPicker'
import { isValidLabelName } from '../../repositories/labelNames'
import { ActionButton } from '../../ui/ActionButton'
import { CustomInput } from '../../ui/CustomInput'
import { IMAGE_CONSTANT } from '../../ui/images'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { Sheet } from '../../ui/Sheet'
import { TabStrip } from '../../ui/TabStrip'
import styles from './SaveAsBottomSheet.module.css'
import { SaveAsScanTab } from './SaveAsScanTab'

interface SaveAsProps {
  /** In which the result is saved. */
  job: ProjectProfileModel
  currentLabel?: string
  /** Lines of text read from a photo of the cable's label. */
  scannedLabels?: readonly string[]
  onSave: (label: string) => void
  onClose: () => void
}

type Tab = 'select' | 'scan' | 'enter'

/** Asks under which label a result is to be saved. It is there only while it is open. */
export function SaveAsBottomSheet({
  job,
  currentLabel = '',
  scannedLabels = [],
  onSave,
  onClose,
}: SaveAsProps) {
  const texts = strings.SaveAsBottomSheet
  const [isOpen, setOpen] = useState(true)
  const [tab, setTab] = useState<Tab>(scannedLabels.length > 0 ? 'scan' : 'select')
  const [labels, setLabels] = useState<JobLabel[]>([])
  const [values, setValues] = useState({
    select: '',
    scan: scannedLabels[0] ?? '',
    enter: currentLabel,
  })
  const [problem, setProblem] = useState({ title: '', text: '' })
  useEffect(() => void loadJobLabels(job).then(setLabels), [job])

  const change = (value: string) => {
    setValues({ ...values, [tab]: value })
    setProblem({ title: '', text: '' })
  }
  const tabs: { value: Tab; label: string }[] = [
    { value: 'select', label: texts.SELECT_LABEL },
    { value: 'scan', label: texts.SCAN_LABEL },
    { value: 'enter', label: texts.ENTER_LABEL },
  ]

  /** What is wrong with a label, or nothing. */
  function examine(label: string): { title: string; text: string } | undefined {
    const { VALIDATIONTITLE, VALIDATION } = strings.ProjectList_screen
    if (label === '') {
      return tab === 'select'
        ? { title: texts.SELECT_LABEL, text: texts.SELECT_LABEL_FIRST }
        : { title: '', text: texts.ENTER_LABEL_NAME_PROMPT }
    }
    // An imported list may have names that nobody could type.
    const isListed = labels.some(({ LabelName }) => LabelName === label)
    if (!isListed && !isValidLabelName(label)) return { title: VALIDATIONTITLE, text: VALIDATION }
    const isStranger = tab === 'scan' && !isLabelInRange(label, labels, job)
    return isStranger ? { title: '', text: texts.CABLE_ID_NOT_IN_RANGE } : undefined
  }
  const confirmSaveAs = () => {
    const label = tab === 'select' ? values.select : values[tab].trim()
    const found = examine(label)
    if (found) setProblem(found)
    else onSave(label)
  }
  return (
    <Sheet
      isOpen={isOpen}
      onGone={onClose}
      title={texts.SAVE_AS}
      onClose={() => setOpen(false)}
      buttons={
        <>
          {tab === 'select' && (
            <PrintButton job={job} labels={labels} currentLabel={currentLabel} />
          )}
          <ActionButton
            icon={IMAGE_CONSTANT.SaveIcon}
            label={texts.SAVE}
            disabled={tab === 'scan' && values.scan.trim() === ''}
            onPress={confirmSaveAs}
            testID="SaveAsConfirm"
          />
        </>
      }
      testID="SaveAsSheet"
    >
      <div className={styles.tabs}>
        <TabStrip tabs={tabs} selected={tab} onSelect={setTab} />
        {tab === 'select' && (
          <LabelPicker
            labels={labels}
            searchText={texts.SEARCH_LABELS}
            selected={values.select}
            onSelect={change}
          />
        )}
        {tab === 'scan' && (
          <SaveAsScanTab
            lines={scannedLabels}
            value={values.scan}
            onChange={change}
            error={problem.text}
          />
        )}
        {tab === 'enter' && (
          <div className={styles.form}>
            <CustomInput
              value={values.enter}
              onChangeText={change}
              placeholder={texts.ENTER_LABEL_NAME}
              error={problem.text}
              returnKeyType="done"
              onSubmitEditing={confirmSaveAs}
              testID="SaveAsLabelName"
            />
          </div>
        )}
      </div>
      {tab === 'select' && problem.text && (
        <PopupModalComponent
          labelName={problem.title}
          descriptionName={problem.text}
          onpressOK={() => setProblem({ title: '', text: '' })}
        />
      )}
    </Sheet>
  )
}

interface PrintButtonProps {
  job: ProjectProfileModel
  labels: readonly JobLabel[]
  /** Printed when the job has no list. */
  currentLabel: string
}

function PrintButton({ job, labels, currentLabel }: PrintButtonProps) {
  const [isOpen, setOpen] = useState(false)
  const names = labels.length > 0 ? labels.map(({ LabelName }) => LabelName) : [currentLabel]
  return (
    <>
      <ActionButton
        tag="negative"
        icon={IMAGE_CONSTANT.Printer}
        label={strings.SaveAsBottomSheet.PRINT}
        onPress={() => setOpen(true)}
        testID="SaveAsPrint"
      />
      {isOpen && (
        <LabelListcomponent job={job} optionalLabelData={names} cancelBtn={() => setOpen(false)} />
      )}
    </>
  )
}
