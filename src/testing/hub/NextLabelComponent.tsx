import { useEffect, useState } from 'react'
import { CurrentProfile } from '../../core/currentProfile'
import { useLiveValue } from '../../core/liveValue'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { type JobLabel, loadJobLabels } from '../../jobs/labels/jobLabels'
import { LabelList } from '../../jobs/labels/LabelList'
import { CustomBottomSheet } from '../../ui/CustomBottomSheet'
import { IMAGE_CONSTANT } from '../../ui/images'
import { LabelText } from '../../ui/LabelText'
import { Picture } from '../../ui/Picture'
import { AdHocTextModal } from './AdHocTextModal'
import styles from './NextLabelComponent.module.css'
import { isAdHoc, type TestHub } from './testHub'

interface LabelSheetProps {
  current: string
  onChoose: (label: string) => void
  onClose: () => void
}

/** The labels of the job, each with how it was tested last. */
function LabelSheet({ current, onChoose, onClose }: LabelSheetProps) {
  const [labels, setLabels] = useState<JobLabel[]>()
  const [isOpen, setOpen] = useState(true)
  useEffect(() => void loadJobLabels(CurrentProfile).then(setLabels), [])
  return (
    <CustomBottomSheet visible={isOpen} onClose={onClose} headerTitle={strings.LabelModal.LABEL}>
      <div className={styles.list} data-testid="LabelSheet">
        {labels && (
          <LabelList
            labels={labels}
            selected={current}
            onSelect={label => {
              onChoose(label)
              setOpen(false)
            }}
          />
        )}
      </div>
    </CustomBottomSheet>
  )
}

/** Under which label the next result is saved. A tap chooses another, or asks for one. */
export function NextLabelComponent({ hub }: { hub: TestHub }) {
  const label = useLiveValue(hub.nextLabel)
  const isTyped = useCurrent(isAdHoc)
  const [isOpen, setOpen] = useState(false)
  const close = () => setOpen(false)
  const choose = (chosen: string) => void hub.chooseLabel(chosen)
  return (
    <>
      <button
        type="button"
        aria-haspopup="dialog"
        className={styles.card}
        // What is being read would take the place of what is chosen.
        disabled={label === null}
        onClick={() => setOpen(true)}
        data-testid="ChooseNextLabel"
      >
        {strings.home_Autotest.NEXTCABLE}
        <strong data-testid="NextLabel">
          <LabelText>{label ?? ''}</LabelText>
        </strong>
        <Picture source={IMAGE_CONSTANT.NewRightArrow} size={18} />
      </button>
      {isOpen && !isTyped && <LabelSheet current={label ?? ''} onChoose={choose} onClose={close} />}
      {isOpen && isTyped && (
        <AdHocTextModal
          labelName={strings.home_Autotest.ENTERCABLEID}
          okayBtn={text => {
            close()
            choose(text)
          }}
          cancelBtn={close}
        />
      )}
    </>
  )
}
