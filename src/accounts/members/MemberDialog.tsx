import { useState } from 'react'
import { Role } from '../../core/constants'
import { CurrentUser } from '../../core/current'
import { logInfo } from '../../core/log'
import type { CloudUserEntry } from '../../core/records'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { isSameEmail } from '../../sync/organisation/users'
import { NameDialog } from '../../ui/frames/NameDialog'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { isEmailAddress } from '../emailAddress'
import { AddressTaken, addMember, changeMember, type MemberEntry } from './memberChanges'

interface MemberDialogProps {
  /** Who is changed; nobody yet for somebody new. */
  member?: CloudUserEntry
  /** Hears of him as soon as he is on the list. */
  onAdded?: (member: MemberEntry) => void
  onDone: () => void
  onCancel: () => void
}

/** Asks for name and address of somebody who works for the organisation. */
export function MemberDialog({ member, onAdded, onDone, onCancel }: MemberDialogProps) {
  const texts = strings.ManageCloudUsersScreen
  const [address, setAddress] = useState(member?.email ?? '')
  const [isManager, setManager] = useState(member?.role === Role.MANAGER)
  /** The popup over the dialog says this; an empty text where its title says it all. */
  const [invalid, setInvalid] = useState<string>()

  const entryOf = (name: string) => ({
    name,
    email: address.toLowerCase(),
    role: isManager ? Role.MANAGER : Role.VIEWER,
  })
  const add = async (name: string) => {
    const entry = entryOf(name)
    logInfo(`ManageCloudUsersScreen - insertNewUser | Name: ${name} | Email: ${entry.email}`)
    const refuse = (text: string, reason: string) => {
      logInfo(`ManageCloudUsersScreen - insertNewUser failed: ${reason}`)
      return text
    }
    if (!name) return refuse(texts.ENTERVALIDNAME, 'NAME IS EMPTY')
    if (!address || isSameEmail(address, CurrentUser.Email)) {
      return refuse(texts.ENTERVALIDEMAIL, 'EMAIL IS EMPTY')
    }
    if (!isEmailAddress(address)) return refuse(texts.ENTERVALIDEMAIL, 'INVALID EMAIL')
    try {
      await addMember(entry)
    } catch (error) {
      if (!(error instanceof AddressTaken)) throw error
      return refuse(texts.USERALREADYEXISTS, 'USER ALREADY EXISTS')
    }
    onAdded?.(entry)
    return undefined
  }
  const change = async (present: string, name: string) => {
    logInfo(`ManageCloudUsersScreen - renameUserBtn | OldEmail: ${present} | NewEmail: ${address}`)
    const refuse = (text: string, reason: string) => {
      logInfo(`ManageCloudUsersScreen - renameUserBtn ${reason}`)
      setInvalid(text)
      return ''
    }
    if (!name || !isEmailAddress(address)) return refuse('', 'validation failed')
    try {
      await changeMember(present, entryOf(name))
    } catch (error) {
      if (error instanceof AddressTaken)
        return refuse(texts.UNIQUEVALUES, 'failed: User already exists')
      ToastService.show(strings.Toast.ERRORINRENAMEUSER, 'error', ToastTime.LONG)
    }
    return undefined
  }
  const { ADDUSER } = strings.ProjectManagementScreen
  const { NAME, EMAIL } = strings.ReportIssue
  return (
    <>
      <NameDialog
        title={member ? texts.RENAMEUSER : ADDUSER}
        labelName={NAME}
        placeholder={texts.ENTERNAME}
        name={member?.name ?? ''}
        labelName2={EMAIL}
        placeholder2={texts.ENTEREMAILID}
        value2={member?.email}
        onChangeText2={text => setAddress(text.trim())}
        enableCheckBox={CurrentUser.role === Role.SUPER_USER}
        checkBoxLabel={strings.GeneralModalComponent.ASSIGNUSERASMANAGER}
        checkBoxState={isManager}
        onCheckBoxChange={setManager}
        carryOut={name => (member ? change(member.email, name) : add(name))}
        onClose={onDone}
        onCancel={onCancel}
      />
      {invalid !== undefined && (
        <PopupModalComponent
          labelName={strings.UserAndProjectManagementScreen.VALIDATIONTITLE}
          descriptionName={invalid}
          onpressOK={() => setInvalid(undefined)}
        />
      )}
    </>
  )
}
