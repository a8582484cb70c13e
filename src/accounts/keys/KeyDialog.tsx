import { useState } from 'react'
import { CloudStorageType } from '../../core/constants'
import { CurrentUser } from '../../core/current'
import { strings } from '../../i18n/strings'
import { ActionButton } from '../../ui/ActionButton'
import { CustomDropdown } from '../../ui/CustomDropdown'
import { CustomInput } from '../../ui/CustomInput'
import { DialogCard } from '../../ui/DialogCard'
import { Remark } from '../../ui/Remark'

/** On the day of the month and at the time at which it is now; a day too many runs on into the next month. */
const addMonths = (time: Date, count: number): Date => {
  const later = new Date(time)
  later.setMonth(time.getMonth() + count)
  return later
}

export function findKeyEnds(now: Date) {
  const { ONEMONTH, THREEMONTH, SIXMONTH, TWELVEMONTH } = strings.ManageCloudUsersScreen
  const one = addMonths(now, 1)
  const three = addMonths(one, 2)
  const six = addMonths(three, 3)
  const twelve = addMonths(six, 6)
  return [
    { label: ONEMONTH, value: one.getTime() },
    { label: THREEMONTH, value: three.getTime() },
    { label: SIXMONTH, value: six.getTime() },
    { label: TWELVEMONTH, value: twelve.getTime() },
  ]
}

const DIGITS = 6

/** For three months a key for OneDrive is as good as any. */
const LONG_MS = 100 * 86_400_000

/** Microsoft forgets what opens its drive when nobody has used it for 90 days. */
const hasToBeLoadedSoon = (end: number): boolean =>
  CurrentUser.cloudStorageType === CloudStorageType.ONE_DRIVE && end - Date.now() > LONG_MS

interface KeyDialogProps {
  /** An owner's key opens with digits of its own. */
  needsCode: boolean
  onShare: (end: number, code: string) => Promise<void>
  onCancel: () => void
}

/** Asks until when a key is to open the organisation's folder. */
export function KeyDialog({ needsCode, onShare, onCancel }: KeyDialogProps) {
  const texts = strings.ManageCloudUsersScreen
  const [ends] = useState(() => findKeyEnds(new Date()))
  const [end, setEnd] = useState(ends[0]!)
  const [code, setCode] = useState('')
  const [isRefused, setRefused] = useState(false)
  const [isBusy, setBusy] = useState(false)
  const confirm = async () => {
    if (needsCode && code.length !== DIGITS) return setRefused(true)
    setBusy(true)
    await onShare(end.value, code)
  }
  return (
    <DialogCard
      title={texts.SELECTKEYEXPIRATION}
      buttons={
        <>
          <ActionButton
            tag="negative"
            label={strings.ModalComponent.CANCEL}
            onPress={onCancel}
            testID="CancelKey"
          />
          <ActionButton
            label={strings.ModalComponent.OK}
            onPress={() => void confirm()}
            isLoading={isBusy}
            testID="ShareKey"
          />
        </>
      }
      onBack={isBusy ? undefined : onCancel}
      testID="KeyDialog"
    >
      <CustomDropdown
        data={ends}
        selectedItem={end}
        onSelect={setEnd}
        label={texts.SELECTKEYEXPIRATION}
        testID="KeyEnd"
      />
      {hasToBeLoadedSoon(end.value) && <Remark>{texts.LOADSOON}</Remark>}
      {needsCode && (
        <CustomInput
          title={texts.CREATEPASSWORD}
          placeholder={texts.ENTERPASSWORD}
          value={code}
          onChangeText={typed => {
            setCode(typed.replace(/\D/g, '').slice(0, DIGITS))
            setRefused(false)
          }}
          error={isRefused ? texts.ENTERVALIDPASSWORD : undefined}
          isPassword
          // Long words reach as far as the eye.
          textInputStyle={{ paddingRight: 0 }}
          keyboardType="number-pad"
          returnKeyType="done"
          testID="KeyCode"
        />
      )}
    </DialogCard>
  )
}
