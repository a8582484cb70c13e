import { useState } from 'react'
import { findTypingFault } from '../../repositories/labelNames'
import { GeneralModalComponent } from '../../ui/GeneralModalComponent'

interface AdHocTextProps {
  labelName: string
  /** With which the user begins. */
  value?: string
  okayBtn: (label: string) => void
  cancelBtn: () => void
}

/** Asks for a label where the job has no list of them. */
export function AdHocTextModal({ labelName, value = '', okayBtn, cancelBtn }: AdHocTextProps) {
  const [label, setLabel] = useState(value)
  const fault = findTypingFault(label)
  return (
    <GeneralModalComponent
      labelName={labelName}
      value={value}
      onChangeText={text => setLabel(text.trim())}
      errorMessage={fault}
      isRefused={label === '' || fault !== undefined}
      okayBtn={() => okayBtn(label)}
      cancelBtn={cancelBtn}
    />
  )
}
