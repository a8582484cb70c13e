import { useState } from 'react'
import { logError } from '../../core/log'
import { formatEpochDateTime } from '../../core/times'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { type AsideReason, tryAgain } from '../../repositories/queueLog'
import { ActionButton } from '../../ui/ActionButton'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import { Section } from '../../ui/Section'
import styles from './SyncComponent.module.css'
import { syncByHand } from './syncByHand'
import type { SetAside } from './waiting'

/** So many names stand in a row; the others are counted. */
const NAMED = 3

const explain = (reason: AsideReason): string => {
  const texts = strings.SyncComponent
  return {
    notAllowed: texts.NORIGHT,
    notOwn: texts.NOTOWN,
    refused: texts.REFUSED,
    badName: texts.NAMEREFUSED,
    gone: texts.NOTFOUND,
    unreadable: texts.UNREADABLE,
    otherOrganisation: texts.OTHERORGANIZATION,
  }[reason]
}

function nameAll({ action, names }: SetAside): string {
  const more = names.length - NAMED
  const named = names.slice(0, NAMED).join(', ') + (more > 0 ? ` +${more}` : '')
  return action ? `${strings.UserAndProjectManagementScreen[action]}: ${named}` : named
}

/** What the cloud did not take, with the reason. */
export function SetAsideSection({ items }: { items: readonly SetAside[] }) {
  const texts = strings.SyncComponent
  const [isBusy, setBusy] = useState(false)
  const retry = async () => {
    setBusy(true)
    await tryAgain()
      .then(syncByHand)
      .catch(error => logError(`What was set aside cannot be sent:: ${error}`))
    setBusy(false)
  }
  return (
    <Section title={texts.NOTSENT} sign={<Picture source={IMAGE_CONSTANT.Warning} size={20} />}>
      <p className={styles.hint}>{texts.SAFEHERE}</p>
      <ul className={styles.items} data-testid="SetAside">
        {items.map(item => (
          <li key={JSON.stringify([item.reason, item.place, item.action])}>
            <b>{nameAll(item)}</b>
            {item.place && <small>{item.place}</small>}
            {explain(item.reason)}
            <small>{formatString(texts.WAITINGSINCE, formatEpochDateTime(item.since))}</small>
          </li>
        ))}
      </ul>
      <div className={styles.action}>
        <ActionButton
          tag="negative"
          label={texts.TRYAGAIN}
          icon={IMAGE_CONSTANT.ReScan}
          isLoading={isBusy}
          onPress={() => void retry()}
          testID="TryAgain"
        />
      </div>
    </Section>
  )
}
