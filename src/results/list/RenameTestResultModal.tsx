import { useState } from 'react'
import { strings } from '../../i18n/strings'
import { GeneralModalComponent } from '../../ui/GeneralModalComponent'

interface RenameTestResultModalProps {
  title: string
  name: string
  onChangeText: (text: string) => void
  /** Why the text cannot be taken; nothing when it can. */
  findFault: (text: string) => string | undefined
  okayBtn: () => void
  cancelBtn: () => void
}

const ids = { field: 'renameTxt', cancel: 'renameCancelButton', ok: 'renameOKBtn' }

/** Asks for the one text that stored results get. */
export function RenameTestResultModal({
  title,
  name,
  onChangeText,
  findFault,
  okayBtn,
  cancelBtn,
}: RenameTestResultModalProps) {
  const [fault, setFault] = useState<string>()
  return (
    <GeneralModalComponent
      labelName={title}
      placeholder={strings.TestResults.TYPEHERE}
      value={name}
      onChangeText={text => {
        onChangeText(text)
        setFault(undefined)
      }}
      errorMessage={fault}
      okayBtn={() => {
        const found = findFault(name)
        setFault(found)
        if (!found) okayBtn()
      }}
      cancelBtn={cancelBtn}
      onRequestClose={cancelBtn}
      testIDs={ids}
    />
  )
}
