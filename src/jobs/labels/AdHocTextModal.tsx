import { useState } from 'react'
import { strings } from '../../i18n/strings'
import { findLabelFault } from '../../repositories/resultNames'
import { GeneralModalComponent } from '../../ui/GeneralModalComponent'
import { isValidLabelName } from './jobLabels'

interface AdHocTextProps {
  labelName: string
  okayBtn: (label: string) => void
  cancelBtn: () => void
}

function faultOf(label: string): string | undefined {
  if (label === '' || isValidLabelName(label)) return undefined
  return findLabelFault(label) ?? strings.ProjectList_screen.VALIDATION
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
