import { useEffect, useState } from 'react'
import { LogCategory } from '../../core/constants'
import { logError } from '../../core/log'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { readCompanyLogo, storeCompanyLogo } from '../../repositories/companyLogo'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import { SettingOption } from '../SettingOption'
import styles from './CompanyLogo.module.css'
import { useSelectImage } from './useSelectImage'

/** The picture at the head of the reports. */
export function CompanyLogo() {
  const { onImageSelect, dialog } = useSelectImage()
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
      {dialog}
    </>
  )
}
