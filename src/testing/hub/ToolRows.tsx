import { formatTimeStamp } from '../../core/times'
import { strings } from '../../i18n/strings'
import { IMAGE_CONSTANT } from '../../ui/images'
import { hasRoute } from '../../ui/navigation'
import { HubTool } from './HubTool'
import type { HubConditions, ToolButton } from './hubControls'
import styles from './ToolRows.module.css'
import type { TestHub } from './testHub'

interface ToolRowsProps {
  hub: TestHub
  rows: readonly ToolButton[][]
  now: HubConditions
  /** When the last set reference was taken; stands after the first row. */
  referenceTime?: number | string | null
  onPressed?: () => void
}

/** Buttons that lead to a screen which does not exist yet are left out. */
export function ToolRows({ hub, rows, now, referenceTime, onPressed }: ToolRowsProps) {
  const time = formatTimeStamp(referenceTime)
  return rows
    .map(row => row.filter(({ route }) => !route || hasRoute(route)))
    .map((row, index) => (
      <div key={index} className={styles.row}>
        {row.map(button => (
          <HubTool
            key={button.picture}
            label={button.label()}
            picture={
              IMAGE_CONSTANT[(button.isGreyed?.(now) && button.greyPicture) || button.picture]
            }
            disabled={button.isDisabled(now)}
            isBusy={button.isBusy?.(now)}
            isOn={button.isOn?.(now)}
            onPress={() => {
              onPressed?.()
              button.press(hub)
            }}
            warning={
              button.route === 'SetReference' && !time && !button.isDisabled(now)
                ? strings.SetReference.MISSINGSETREFTITLE
                : undefined
            }
            testID={`btn${button.picture}`}
          />
        ))}
        {index === 0 && time && (
          <p className={styles.date} data-testid="LastSetReference">
            {`${strings.home_Autotest.LASTDONETODAY} ${time}`}
          </p>
        )}
      </div>
    ))
}
