import { Role } from '../core/constants'
import type { CloudUserEntry } from '../core/records'
import { strings } from '../i18n/strings'
import { EmailAddress } from '../ui/Breakable'
import styles from './MemberText.module.css'

/** The owner's name is the word for it, in the language in which he has signed in. */
export const nameOfMember = (name: string): string =>
  name === 'Owner' ? strings.UserRoles.SUPERUSER : name

interface MemberTextProps {
  /** Without a role nobody is called a manager. */
  member: Pick<CloudUserEntry, 'name' | 'email'> & { role?: Role }
}

export const MemberText = ({ member }: MemberTextProps) => (
  <span className={styles.member}>
    <span className={styles.line}>
      {nameOfMember(member.name)}
      {member.role === Role.MANAGER && ` (${strings.UserRoles.MANAGER})`}
    </span>
    {member.email && (
      <small className={styles.line}>
        <EmailAddress text={member.email} />
      </small>
    )}
  </span>
)

/** Tells those who run the organisation from the others. */
export function RoleBadge({ role }: { role: Role }) {
  const { SUPERUSER, MANAGER } = strings.UserRoles
  const word = { [Role.SUPER_USER]: SUPERUSER, [Role.MANAGER]: MANAGER }[role as string]
  return word ? <span className={styles.badge}>{word}</span> : null
}
