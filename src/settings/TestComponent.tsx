import { AutoSaveOptions, UnitOptions } from '../core/constants'
import { CurrentSettingsInfo } from '../core/current'
import { DefaultSettingsInfo } from '../core/defaultSettings'
import { useCurrent } from '../core/readers'
import { strings } from '../i18n/strings'
import { changeSettings } from '../repositories/changeSettings'
import { CustomDropdown } from '../ui/CustomDropdown'
import { Section } from '../ui/Section'
import { HorizontalSeparator } from '../ui/separators'
import { CompanyLogo } from './logo/CompanyLogo'
import type { SettingIconName } from './SettingIcon'
import { SettingOption } from './SettingOption'
import styles from './TestComponent.module.css'

interface ChoiceRowProps<Value extends string> {
  label: string
  icon: SettingIconName
  /** In the order in which they are offered. */
  values: readonly Value[]
  texts: Readonly<Record<Value, string>>
  current: Value
  onChoose: (value: Value) => void
  testId: string
}

/** A setting that has one of a few values. */
function ChoiceRow<Value extends string>({
  label,
  icon,
  values,
  texts,
  current,
  onChoose,
  testId,
}: ChoiceRowProps<Value>) {
  return (
    <SettingOption
      label={label}
      icon={icon}
      testId={testId}
      rightView={
        <span className={styles.choice}>
          <CustomDropdown
            data={values.map(value => ({ value, label: texts[value] }))}
            selectedItem={{ value: current, label: texts[current] }}
            onSelect={({ value }) => onChoose(value)}
            label={label}
            testID={`${testId}Choice`}
          />
        </span>
      }
    />
  )
}

export function TestComponent() {
  const { autoSave, unitValue } = useCurrent(() => CurrentSettingsInfo)
  const texts = strings.TestComponent
  return (
    <Section title={texts.TESTCONFIGURATION}>
      <ChoiceRow
        label={texts.AUTOSAVE}
        icon="AutoSave"
        values={Object.values(AutoSaveOptions)}
        texts={strings.AutoSaveDropDownOptions}
        current={autoSave ?? DefaultSettingsInfo.autoSave}
        onChoose={value => changeSettings({ autoSave: value })}
        testId="AutoSave"
      />
      <HorizontalSeparator />
      <SettingOption
        label={texts.AUTOSTARTTEST}
        icon="AutoTestOnConnect"
        isDisabled
        testId="AutoStartTest"
      />
      <HorizontalSeparator />
      <SettingOption
        label={texts.MASTERDATA}
        icon="ImportCables"
        navigateTo="MasterDataScreen"
        testId="MasterDataNavigationBtn"
      />
      <HorizontalSeparator />
      <SettingOption
        label={texts.PRINTERSETUP}
        icon="Printer"
        navigateTo="PrinterSetupScreen"
        testId="PrinterSetup"
      />
      <HorizontalSeparator />
      <ChoiceRow
        label={texts.UNITS}
        icon="Units"
        values={Object.values(UnitOptions)}
        texts={strings.UnitsDropDownOptions}
        current={unitValue ?? DefaultSettingsInfo.unitValue}
        onChoose={value => changeSettings({ unitValue: value })}
        testId="Units"
      />
      <HorizontalSeparator />
      <CompanyLogo />
    </Section>
  )
}
