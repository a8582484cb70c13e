import { useState } from 'react'
import { Password } from '../../core/constants'
import { CurrentDeviceInfo } from '../../core/current'
import { useLiveValue } from '../../core/liveValue'
import { logInfo } from '../../core/log'
import { useCurrent } from '../../core/readers'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { FinishedFile } from '../../reports/options/FinishedFile'
import { SettingOption } from '../../settings/SettingOption'
import { NoTester } from '../../tester/NoTester'
import { BackBottomComponent } from '../../ui/BottomBar'
import { CodeDialog } from '../../ui/CodeDialog'
import { CustomScreen } from '../../ui/CustomScreen'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { IMAGE_CONSTANT } from '../../ui/images'
import { useNavigation } from '../../ui/navigation'
import { Picture } from '../../ui/Picture'
import { PleaseWait } from '../../ui/PleaseWait'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { Section } from '../../ui/Section'
import { HorizontalSeparator } from '../../ui/separators'
import styles from './CalibrationOptionsScreen.module.css'
import { certificateRun } from './certificateRun'
import { findCompany } from './companies'

declare module '../../ui/navigation' {
  interface Routes {
    CalibrationOptionsScreen: undefined
  }
}

/** What the user is told and asked while a certificate is made. */
function CertificateNotices() {
  const { run, path } = useLiveValue(certificateRun.state)
  const texts = strings.TesterComponent
  const dismiss = () => certificateRun.dismiss()
  switch (run) {
    case 'idle':
      return null
    case 'offline':
      return (
        <PopupModalComponent
          labelName={texts.CERTIFICATE_INTERNET_REQUIRED_TITLE}
          descriptionName={texts.CERTIFICATE_INTERNET_REQUIRED_MESSAGE}
          onpressOK={dismiss}
          disableBackClose={false}
          onRequestClose={dismiss}
        />
      )
    case 'askingForCord':
      return (
        <PopupModalComponent
          labelName={texts.CERTIFICATE_SET_REFERENCE_REQUIRED_TITLE}
          descriptionName={texts.CERTIFICATE_SET_REFERENCE_REQUIRED_MESSAGE}
          onpressOK={() => certificateRun.confirm()}
          onpressCancel={dismiss}
          disableBackClose={false}
          onRequestClose={dismiss}
        />
      )
    case 'finished':
      return (
        <FinishedFile
          path={path!}
          onHandOver={way => void certificateRun.handOver(way)}
          onClose={dismiss}
        />
      )
    default:
      // A tester may take its time for the reference, or never answer.
      return <PleaseWait onCancel={run === 'measuring' ? dismiss : undefined} />
  }
}

interface AccessProps {
  onClose: () => void
}

/** Asks for the code of the calibration, or of a company that issues certificates. */
function CalibrationAccess({ onClose }: AccessProps) {
  const navigation = useNavigation()
  const { PASSWORD, ENTERPASSWORD, CERTIFICATE_INTERNET_REQUIRED_MESSAGE } = strings.TesterComponent

  const enterCalibration = () => {
    onClose()
    navigation.navigate('CalibrationScreen', { isPreProductionEnable: false })
  }
  const findByPin = async (pin: string) => {
    try {
      const QualityCompany = await findCompany(pin)
      if (QualityCompany) {
        return () => {
          onClose()
          navigation.navigate('CertificateDetailsScreen', { QualityCompany })
        }
      }
      logInfo('Enable Password Modal in Calibration Options Screen')
      return undefined
    } catch (error) {
      logInfo(`The companies cannot be read | ${error}`)
      // The dialog stands at the top.
      ToastService.show(CERTIFICATE_INTERNET_REQUIRED_MESSAGE, 'error', ToastTime.LONG, 'bottom')
      // The code may be right.
      return () => {}
    }
  }
  const find = (typed: string) => {
    const code = typed.trim()
    return code === Password.CalibrationScreen ? enterCalibration : findByPin(code)
  }
  return (
    <CodeDialog
      title={strings.CalibrationScreen.CALIBRATION}
      labelName={PASSWORD}
      placeholder={ENTERPASSWORD}
      find={find}
      onCancel={onClose}
    />
  )
}

/** The way to a fiber tester's calibration, and to the certificate of it. */
export default function CalibrationOptionsScreen() {
  const navigation = useNavigation()
  const isConnected = useCurrent(() => CurrentDeviceInfo.IsConnected === true)
  const [isAsking, setAsking] = useState(false)
  const { CALIBRATION, PRINT_CALIBRATION_CERTIFICATE } = strings.CalibrationScreen
  const goHome = () => {
    logInfo('Moved from Calibration Options screen to home screen')
    navigation.navigate('NewHomeScreen')
  }
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={CALIBRATION} />
      <main className={styles.cards} data-testid="CalibrationOptionsScreen">
        <Section>
          <SettingOption
            label={PRINT_CALIBRATION_CERTIFICATE}
            isDisabled={!isConnected}
            rightView={
              <button
                type="button"
                aria-label={PRINT_CALIBRATION_CERTIFICATE}
                className={styles.print}
                disabled={!isConnected}
                onClick={() => certificateRun.press()}
                data-testid="PrintCertificate"
              >
                <Picture
                  source={isConnected ? IMAGE_CONSTANT.PDFIcon : IMAGE_CONSTANT.PDFDisableIcon}
                  size={20}
                />
              </button>
            }
          />
          <HorizontalSeparator />
          <SettingOption
            label={CALIBRATION}
            callback={() => setAsking(true)}
            testId="OpenCalibration"
          />
        </Section>
        {!isConnected && <NoTester />}
      </main>
      <BackBottomComponent onclickBack={() => navigation.goBack()} onclickHome={goHome} />
      {isAsking && <CalibrationAccess onClose={() => setAsking(false)} />}
      <CertificateNotices />
    </CustomScreen>
  )
}
