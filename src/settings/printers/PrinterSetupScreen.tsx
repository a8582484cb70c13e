import { useState } from 'react'
import { CurrentDeviceInfo } from '../../core/current'
import { logInfo } from '../../core/log'
import { useCurrent } from '../../core/readers'
import { findPrinter, LabelPrinterService } from '../../drivers/labelPrinterService'
import { strings } from '../../i18n/strings'
import type { FoundPrinter } from '../../platform/labelPrinter'
import { ActionButton } from '../../ui/ActionButton'
import { BackBottomComponent } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Notice } from '../../ui/Notice'
import { useNavigation } from '../../ui/navigation'
import { Picture } from '../../ui/Picture'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { Section } from '../../ui/Section'
import { Spinner } from '../../ui/Spinner'
import styles from './PrinterSetupScreen.module.css'
import { disconnectPrinter, usePrinters } from './usePrinters'

declare module '../../ui/navigation' {
  interface Routes {
    PrinterSetupScreen: undefined
  }
}

function ConnectedPrinter() {
  const model = useCurrent(() => findPrinter() && CurrentDeviceInfo.PrinterInfo?.Model)
  const texts = strings.PrinterSetupScreen
  const isConnected = model !== undefined
  return (
    <Section title={texts.CONNECTEDPRINTER}>
      <div className={isConnected ? styles.printer : styles.none} data-testid="ConnectedPrinter">
        <Picture
          source={isConnected ? IMAGE_CONSTANT.Printer : IMAGE_CONSTANT.PrinterDisabled}
          size={24}
        />
        {isConnected ? model : texts.NOPRINTERCONNECTED}
      </div>
    </Section>
  )
}

interface FoundPrintersProps {
  printers: readonly FoundPrinter[]
  isBusy: boolean
  onChoose: (printer: FoundPrinter) => void
}

const FoundPrinters = ({ printers, isBusy, onChoose }: FoundPrintersProps) => (
  <Section title={strings.PrinterSetupScreen.AVAILABLEPRINTERS} className={styles.available}>
    <div className={styles.list}>
      {printers.map(printer => (
        <button
          key={printer.macAddress}
          type="button"
          className={styles.printer}
          disabled={isBusy}
          onClick={() => onChoose(printer)}
          data-testid="PrinterRow"
        >
          <Picture
            source={isBusy ? IMAGE_CONSTANT.PrinterDisabled : IMAGE_CONSTANT.Printer}
            size={24}
          />
          {`${printer.modelName} (${printer.ipAddress})`}
        </button>
      ))}
      {printers.length === 0 && (
        <Notice
          icon={IMAGE_CONSTANT.PrinterDisabled}
          text={
            isBusy
              ? strings.PrinterSetupScreen.SCANNINGFORPRINTERS
              : strings.home_Autotest.PRINTERNOTCONNECTED
          }
          isBusy={isBusy}
        />
      )}
    </div>
    {isBusy && printers.length > 0 && (
      <span className={styles.busy}>
        <Spinner size={48} />
      </span>
    )}
  </Section>
)

/** Finds label printers on the Wi-Fi network, connects one of them and disconnects it. */
export default function PrinterSetupScreen() {
  const navigation = useNavigation()
  const { printers, work, scan, connect } = usePrinters()
  const hasPrinter = useCurrent(() => CurrentDeviceInfo.PrinterInfo?.IsConnected === true)
  const [popup, setPopup] = useState<'disconnect' | 'unreachable' | null>(null)
  const texts = strings.PrinterSetupScreen
  const isBusy = work !== null
  const isFound = printers.length > 0
  const isAvailable = LabelPrinterService.isAvailable()

  const startPrinterScanning = () => {
    setPopup(null)
    void scan()
  }
  const choose = async (printer: FoundPrinter) => {
    if (!(await connect(printer))) setPopup('unreachable')
    // The user may have left meanwhile.
    else if (navigation.isFocused()) navigation.goBack()
  }
  const goBack = () => {
    logInfo('Press back button and goBack.')
    navigation.goBack()
  }
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={texts.PRINTERSETUPTOPHEADER}>
        {hasPrinter && (
          <button
            type="button"
            className={styles.disconnect}
            onClick={() => setPopup('disconnect')}
            data-testid="DisconnectPrinter"
          >
            <Picture source={IMAGE_CONSTANT.DisconnectDevice} size={18} />
            {texts.DISCONNECT}
          </button>
        )}
      </HeaderComponent>
      <main className={styles.content} data-testid="PrinterSetupScreen">
        {isAvailable ? (
          <>
            <p role="status" className={styles.status}>
              {work === 'scanning' && <Spinner size={16} />}
              {work === 'scanning' ? texts.SCANNINGFORPRINTERS : texts.LISTOFPRINTERS}
            </p>
            <ConnectedPrinter />
            <FoundPrinters printers={printers} isBusy={isBusy} onChoose={choose} />
          </>
        ) : (
          <Section>
            <Notice
              icon={IMAGE_CONSTANT.PrinterDisabled}
              text={texts.NOTAVAILABLEYET}
              action={{ label: strings.ModalComponent.BACK, onPress: goBack }}
            />
          </Section>
        )}
      </main>
      {isAvailable && (
        <div className={styles.actions}>
          <ActionButton
            icon={isFound ? IMAGE_CONSTANT.ReScan : IMAGE_CONSTANT.Scan}
            label={isFound ? texts.RESCAN : texts.SCAN}
            disabled={isBusy}
            onPress={startPrinterScanning}
            testID="ScanPrinters"
          />
        </div>
      )}
      <BackBottomComponent
        onclickBack={goBack}
        onclickHome={() => {
          logInfo('Press home button and go to home screen.')
          navigation.navigate('NewHomeScreen')
        }}
      />
      {popup === 'disconnect' && (
        <PopupModalComponent
          labelName={texts.ALERTTITLE}
          descriptionName={texts.DISCONNECTDESCRIPTION}
          onpressOK={() => {
            disconnectPrinter()
            setPopup(null)
          }}
          onpressCancel={() => setPopup(null)}
        />
      )}
      {popup === 'unreachable' && (
        <PopupModalComponent
          labelName={texts.ALERTTITLE}
          descriptionName={texts.CANNOTCONNECTPRINTER}
          onpressOK={() => setPopup(null)}
        />
      )}
    </CustomScreen>
  )
}
