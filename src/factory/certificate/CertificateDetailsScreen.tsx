import { useRef, useState } from 'react'
import { ToastService } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { EditScreen } from '../../ui/frames/EditScreen'
import { TextRow } from '../../ui/frames/TextRow'
import { useNavigation, useRoute } from '../../ui/navigation'
import { Section } from '../../ui/Section'
import type { FieldElement } from '../../ui/TextField'
import styles from './CertificateDetailsScreen.module.css'
import type { QualityCompany } from './companies'
import { companyFields, openCompany, TOAST_TIME } from './companyEdit'

declare module '../../ui/navigation' {
  interface Routes {
    CertificateDetailsScreen: { QualityCompany: QualityCompany } | undefined
  }
}

/** What a company prints on its certificates of calibration. */
export default function CertificateDetailsScreen() {
  const navigation = useNavigation()
  const { params } = useRoute<'CertificateDetailsScreen'>()
  const [company] = useState(() => params?.QualityCompany ?? {})
  const [draft] = useState(() => openCompany(company))
  const inputs = useRef<(FieldElement | null)[]>([])
  const texts = strings.CertificateDetails
  const titles = [
    texts.TESTEQUIPMENT,
    texts.MODELNAME,
    texts.SERIALNUMBER,
    texts.MANUFACTURER,
    texts.QUALITYMANAGERNAME,
  ]
  const leave = () => {
    ToastService.show(texts.SUCCESS, 'success', TOAST_TIME)
    navigation.navigate('CalibrationScreen', { isPreProductionEnable: false })
  }
  return (
    <EditScreen
      title={String(company.qualityCompanyName || texts.TITLE)}
      draft={draft}
      save={{ text: texts.SAVE, open: leave, isOnDoneKey: true }}
      back={{ log: 'Moved back from Certificate Details screen' }}
      home={{ log: 'Moved from Certificate Details screen to home screen' }}
      failureText={texts.UPDATE_FAILED}
    >
      <Section className={styles.fields}>
        {companyFields.map((field, index) => (
          <TextRow
            key={field}
            draft={draft}
            field={field}
            title={titles[index]}
            placeholder={titles[index]}
            star
            refVal={input => {
              inputs.current[index] = input
            }}
            onNext={
              index < companyFields.length - 1
                ? () => inputs.current[index + 1]?.focus()
                : undefined
            }
          />
        ))}
      </Section>
    </EditScreen>
  )
}
