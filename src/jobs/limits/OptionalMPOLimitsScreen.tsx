/*
 * Edits the optional limits of an MPO job in a sheet with buttons to save and to cancel. The rows
 * come from the optionalLimits table, each with a value and the flag that switches it on. All
 * share one draft, and the return key moves from a limit to the next one that is switched on.
 */
import { useRef, useState } from 'react'
import { CurrentProfile } from '../../core/currentProfile'
import { useLiveValue } from '../../core/liveValue'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import type { Draft } from '../../ui/frames/draft'
import { EditSheet } from '../../ui/frames/EditSheet'
import {
  type OptionalLimit,
  type OptionalLimits,
  openOptionalLimits,
  optionalLimits,
} from './optionalLimits'
import { SwitchedLimit } from './SwitchedLimit'

declare module '../../ui/navigation' {
  interface Routes {
    OptionalMPOLimits: undefined
  }
}

function LimitRows({ draft }: { draft: Draft<OptionalLimits> }) {
  const values = useLiveValue(draft.state, state => state.values)
  const rows = useRef<HTMLDivElement>(null)
  // The field is looked up by its name when the key is pressed, not while drawing. If it is not
  // there, nothing happens.
  const leadTo =
    ({ field }: OptionalLimit) =>
    () =>
      rows.current?.querySelector<HTMLElement>(`[name="${field}"]`)?.focus()
  return (
    <div ref={rows}>
      {optionalLimits.map(({ field, flag, label, measure }, index) => {
        // Limits that are switched off are skipped: with the first and third on and the second
        // off, the first leads to the third. The last one that is on finds no next, so its return
        // key closes the keyboard.
        const next = optionalLimits.slice(index + 1).find(later => values[later.flag])
        return (
          <SwitchedLimit
            key={field}
            draft={draft}
            field={field}
            flag={flag}
            title={`${label()} (${measure(0).unit})`}
            placeholder={strings.ProfileDetailsScreen.OPTIONAL_MPO_LIMITS_PLACEHOLDER}
            onNext={next && leadTo(next)}
          />
        )
      })}
    </div>
  )
}

/** How long the fibers of an MPO job may be, and how late their light may arrive. */
export default function OptionalMPOLimitsScreen() {
  // The initialiser runs once, so drawing again does not open a new draft and lose what was typed.
  // The draft belongs to the job that was current when the sheet opened.
  const [draft] = useState(() => openOptionalLimits(CurrentProfile))
  const texts = strings.ProfileDetailsScreen
  return (
    <EditSheet
      title={texts.OPTIONAL_MPO_LIMITS}
      draft={draft}
      saveText={texts.SAVE}
      cancelText={texts.CANCEL}
      question={strings.Limits.CHANGESLOST_MSG}
      failureText={strings.Limits.SAVEFAILED_MSG}
      cancelLog="Moved from optional MPO limits to profile details screen"
      onSaved={() =>
        ToastService.show(texts.OPTIONAL_MPO_LIMITS_SAVE_SUCCESS, 'success', ToastTime.LONG)
      }
    >
      <LimitRows draft={draft} />
    </EditSheet>
  )
}
