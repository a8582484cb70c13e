import { useState } from 'react'
import { messageOf } from '../../core/log'
import type { UserInfo } from '../../core/records'
import { strings } from '../../i18n/strings'
import { NameDialog } from '../../ui/frames/NameDialog'
import { useWork } from '../../ui/frames/useWork'
import { type Drive, signInOwner } from './ownerSignIn'

/** `notice` shows how far the sign-in is, what it asks, and what went wrong. */
export function useOwnerSignIn(drive: Drive, onSignedIn: (user: UserInfo) => void) {
  const texts = strings.LoginScreen
  const [question, setQuestion] = useState<{ answer: (name?: string) => void }>()
  const { notice, carryOut } = useWork(() => {}, { canCancel: true })

  const askName = async () => {
    const name = await new Promise<string | undefined>(answer => setQuestion({ answer }))
    setQuestion(undefined)
    return name
  }
  const signIn = () =>
    carryOut(async (_, cancelled) => {
      try {
        const user = await signInOwner(drive, { askName, cancelled })
        if (user) onSignedIn(user)
      } catch (error) {
        return cancelled.aborted ? undefined : messageOf(error)
      }
    })
  const nameDialog = question && (
    <NameDialog
      labelName={texts.ENTERORGANIZATIONNAME}
      placeholder={texts.TYPEHERE}
      name=""
      carryOut={async name => {
        if (!name) return texts.ENTERVALIDORGANIZATIONNAME
        question.answer(name)
        return undefined
      }}
      onClose={() => {}}
      onCancel={() => question.answer(undefined)}
    />
  )
  return { signIn, notice: nameDialog ?? notice }
}
