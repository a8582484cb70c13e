import { useState } from 'react'
import { GeneralModalComponent } from '../../ui/GeneralModalComponent'
import { findTypingFault } from './jobLabels'

interface AdHocTextProps {
  labelName: string
  okayBtn: (label: string) => void
  cancelBtn: () => void
}

/** Asks for a label where the job has no list of them. */
export function AdHocTextModal({ labelName, okayBtn, cancelBtn }: AdHocTextProps) {
  const [label, setLabel] = useState('')
  const fault = findTypingFault(label)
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
