import { useEffect, useState } from 'react'
import { AutoSaveOptions, LogCategory, UnitOptions } from '../core/constants'
import { CurrentSettingsInfo } from '../core/current'
import { logError } from '../core/log'
import { useCurrent } from '../core/readers'
import { ToastService, ToastTime } from '../core/toastService'
import { strings } from '../i18n/strings'
import { changeSettings } from '../repositories/changeSettings'
import { readCompanyLogo, storeCompanyLogo } from '../repositories/companyLogo'
import { CustomDropdown } from '../ui/CustomDropdown'
import { IMAGE_CONSTANT } from '../ui/images'
import { Picture } from '../ui/Picture'
import { Section } from '../ui/Section'
import { HorizontalSeparator } from '../ui/separators'
import type { SettingIconName } from './SettingIcon'
import { SettingOption } from './SettingOption'
import styles from './TestComponent.module.css'
import { useSelectImage } from './useSelectImage'

/** The picture at the head of the reports. */
function CompanyLogo() {
  const { onImageSelect, cropDialog } = useSelectImage()
  const [logo, setLogo] = useState('')

  const load = () =>
    readCompanyLogo()
      .catch(error => logError('The logo cannot be read', LogCategory.ACTION, error))
      .then(found => setLogo(found ?? IMAGE_CONSTANT.NewLogo))
  // biome-ignore lint/correctness/useExhaustiveDependencies: only this row changes it
  useEffect(() => void load(), [])

  const replace = async () => {
    let failure = strings.Toast.IMAGE_SELECTION_ERROR
    try {
      const picture = await onImageSelect()
      if (!picture) return
      failure = strings.Toast.IMAGE_SAVE_ERROR
      await storeCompanyLogo(picture)
      await load()
    } catch (error) {
      logError('The logo stays as it was', LogCategory.ACTION, error)
      ToastService.show(failure, 'error', ToastTime.LONG)
    }
  }
  return (
    <>
      <SettingOption
        label={strings.ProfileDetailsScreen.COMPANY_LOGO}
        icon="CompanyLogo"
        testId="CompanyLogo"
        rightView={
          <button
            type="button"
            className={styles.logo}
            aria-label={strings.ProfileDetailsScreen.COMPANY_LOGO}
            onClick={replace}
            data-testid="EditCompanyLogo"
          >
            <span className={styles.frame}>{logo && <Picture source={logo} size={28} />}</span>
            <Picture source={IMAGE_CONSTANT.Edit} size={16} />
          </button>
        }
      />
      {cropDialog}
    </>
  )
}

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
  const { autoSave = AutoSaveOptions.NONE, unitValue = UnitOptions.METER } = useCurrent(
    () => CurrentSettingsInfo,
  )
  const texts = strings.TestComponent
  return (
    <Section title={texts.TESTCONFIGURATION}>
      <ChoiceRow
        label={texts.AUTOSAVE}
        icon="AutoSave"
        values={Object.values(AutoSaveOptions)}
        texts={strings.AutoSaveDropDownOptions}
        current={autoSave}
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
        current={unitValue}
        onChoose={value => changeSettings({ unitValue: value })}
        testId="Units"
      />
      <HorizontalSeparator />
      <CompanyLogo />
    </Section>
  )
}
