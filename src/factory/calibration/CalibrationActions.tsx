import { type RefObject, useState } from 'react'
import { useLiveValue } from '../../core/liveValue'
import { logError, toJson } from '../../core/log'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { FinishedFile } from '../../reports/options/FinishedFile'
import { PdfConverter } from '../../reports/pdf/writePdf'
import { ActionButton } from '../../ui/ActionButton'
import { IMAGE_CONSTANT } from '../../ui/images'
import { CommonActions, useNavigation } from '../../ui/navigation'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { handOverDocument } from '../handOverDocument'
import { PictureButton } from '../PictureButton'
import styles from './CalibrationActions.module.css'
import { toCalibrationReport } from './CalibrationReport'
import { toCalibrationData } from './calibrationData'
import { toQuestion } from './calibrationTexts'
import { type FiberCalibration, isBusy } from './fiberCalibration'

interface CalibrationProps {
  calibration: FiberCalibration
}

/** Gives the tester back what new ones begin with. */
export function RestoreButton({ calibration }: CalibrationProps) {
  const [isAsking, setAsking] = useState(false)
  const isRestoring = useLiveValue(calibration.state, state => state.isRestoring)
  const isWaiting = useLiveValue(calibration.state, isBusy)
  const { RESTORECAL, AREYOUSUREYOUWANTTORESTORE } = strings.CalibrationScreen
  const restore = () => {
    setAsking(false)
    void calibration.restoreDefaults()
  }
  return (
    <>
      <ActionButton
        tag="negative"
        icon={IMAGE_CONSTANT.Restore}
        label={RESTORECAL}
        disabled={isWaiting && !isRestoring}
        isLoading={isRestoring}
        onPress={() => setAsking(true)}
        testID="RestoreCalibration"
      />
      {isAsking && (
        <PopupModalComponent
          labelName={RESTORECAL}
          descriptionName={toQuestion(AREYOUSUREYOUWANTTORESTORE)}
          onpressOK={restore}
          onpressCancel={() => setAsking(false)}
        />
      )}
    </>
  )
}

function ReportButton({ calibration }: CalibrationProps) {
  const [isWriting, setWriting] = useState(false)
  const [path, setPath] = useState<string>()
  const write = async () => {
    setWriting(true)
    try {
      const html = toCalibrationReport(calibration)
      const { filePath } = await PdfConverter.convert({ html, fileName: 'Calibration Details' })
      setPath(filePath)
    } catch (error) {
      logError(`No report of the calibration | ${toJson(error)}`)
      const text = strings.CalibrationScreen.ERROR_GENERATING_PDF_REPORT
      ToastService.show(text, 'error', ToastTime.LONG)
    }
    setWriting(false)
  }
  return (
    <>
      <ActionButton
        tag="negative"
        icon={IMAGE_CONSTANT.PDFIcon}
        label={strings.CalibrationScreen.PDFREPORT}
        isLoading={isWriting}
        onPress={write}
        testID="CalibrationReport"
      />
      {path && (
        <FinishedFile
          path={path}
          onHandOver={way => void handOverDocument(way, path)}
          onClose={() => setPath(undefined)}
        />
      )}
    </>
  )
}

/** Leads a new tester on to its tests. */
function HandOverButton({ calibration }: CalibrationProps) {
  const navigation = useNavigation()
  const handOver = () => {
    const data = toCalibrationData(calibration)
    if (!data) {
      return ToastService.show(strings.Toast.CALIBRATIONISREMAINING, 'warning', ToastTime.LONG)
    }
    const params = { isPreProductionEnable: false, CalibrationAllData: data }
    return navigation.dispatch(CommonActions.navigate('PreProdTestScreen', params))
  }
  return (
    <ActionButton
      label={strings.CalibrationScreen.SAVE}
      onPress={handOver}
      testID="SaveCalibration"
    />
  )
}

interface CalibrationActionsProps extends CalibrationProps {
  /** What a picture is taken of. */
  shown: RefObject<HTMLElement | null>
}

/** What can be done with the calibration as a whole. */
export const CalibrationActions = ({ calibration, shown }: CalibrationActionsProps) =>
  calibration.bench === 'underTest' ? (
    <div className={styles.foot}>
      <HandOverButton calibration={calibration} />
    </div>
  ) : (
    <div className={styles.foot}>
      <PictureButton
        label={strings.CalibrationScreen.SAVE}
        shown={shown}
        saved={strings.Toast.SAVED_SUCCESSFULLY}
        failed={strings.Toast.FAILTOSAVEDFILE}
      />
      <ReportButton calibration={calibration} />
    </div>
  )
