import type { CloudUserEntry } from '../../core/records'
import { strings } from '../../i18n/strings'
import { isSameEmail } from '../../sync/organisation/users'
import { ActionButton } from '../../ui/ActionButton'
import { DialogCard } from '../../ui/DialogCard'
import { ChoiceList } from '../../ui/frames/ChoiceList'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Notice } from '../../ui/Notice'
import { MemberText } from '../MemberText'
import styles from './rights.module.css'

interface CreatorChoiceProps {
  createdBy: string
  managers: readonly CloudUserEntry[]
  onChoose: (manager: CloudUserEntry) => void
  onClose: () => void
}

/** Hands a project to one of the managers. */
export function CreatorChoice({ createdBy, managers, onChoose, onClose }: CreatorChoiceProps) {
  const texts = strings.ProjectManagementScreen
  return (
    <DialogCard
      title={texts.SELECTCREATOR}
      animation="fade"
      onBack={onClose}
      buttons={
        <ActionButton
          tag="negative"
          label={strings.ModalComponent.CANCELBTN}
          onPress={onClose}
          testID="CancelCreator"
        />
      }
      testID="CreatorChoice"
    >
      {managers.length === 0 ? (
        <Notice icon={IMAGE_CONSTANT.ManageProfile} text={texts.NOMANAGERAVAILABLE} />
      ) : (
        <div className={styles.managers}>
          <ChoiceList
            rows={managers}
            row={{
              text: ({ name, email }) => <MemberText member={{ name, email }} />,
              isCurrent: ({ email }) => isSameEmail(email, createdBy),
              testID: 'ManagerRow',
            }}
            onChoose={onChoose}
          />
        </div>
      )}
    </DialogCard>
  )
}
