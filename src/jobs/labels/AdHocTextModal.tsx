import { useState } from 'react'
import { strings } from '../../i18n/strings'
import { isValidLabelName } from '../../jobs/labels/jobLabels'
import { FileType } from '../../storage/paths'
import { GeneralModalComponent } from '../../ui/GeneralModalComponent'

interface AdHocTextProps {
  labelName: string
  okayBtn: (label: string) => void
  cancelBtn: () => void
}

function faultOf(label: string): string | undefined {
  if (label.includes(FileType.FileNameSeparator)) return strings.home_Autotest.ALERTVALIDCABLE
  return label === '' || isValidLabelName(label) ? undefined : strings.ProjectList_screen.VALIDATION
}

/** Asks for a label where the job has no list of them. */
export function AdHocTextModal({ labelName, okayBtn, cancelBtn }: AdHocTextProps) {
  const [label, setLabel] = useState('')
  const fault = faultOf(label)
  return (
    <GeneralModalComponent
      labelName={labelName}
      onChangeText={text => setLabel(text.trim())}
      errorMessage={fault}
      isRefused={label === '' || fault !== undefined}
      okayBtn={() => okayBtn(label)}
      cancelBtn={cancelBtn}
    />
  )
}
