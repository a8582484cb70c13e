import { strings } from '../i18n/strings'
import styles from './CustomSwitch.module.css'
import { Switch } from './Switch'

interface CustomSwitchProps {
  title?: string
  value?: boolean
  onValueChange?: (value: boolean) => void
  testID?: string
  titleWidth?: string
  valueWidth?: string
}

/** A row with a title, the state in words and the switch. */
export const CustomSwitch = ({
  title,
  value,
  onValueChange,
  testID,
  titleWidth = '70%',
  valueWidth = '30%',
}: CustomSwitchProps) => (
  <div className={styles.row}>
    <span className={styles.title} style={{ width: titleWidth }}>
      {title}
    </span>
    <span className={styles.value} style={{ width: valueWidth }}>
      <span data-testid={testID && `${testID}Status`}>
        {value ? strings.FactoryMenuScreen.LSPMDEBUGON : strings.FactoryMenuScreen.LSPMDEBUGOFF}
      </span>
      <Switch value={value} onValueChange={onValueChange} label={title} testID={testID} />
    </span>
  </div>
)
