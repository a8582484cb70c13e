import { JumperType, SelectedSetup } from '../../core/constants'
import { CurrentDeviceInfo } from '../../core/current'
import { CurrentProfile } from '../../core/currentProfile'
import { getResolvedFiberDeviceType, isMultimodeJob } from '../../core/kinds'
import { readNumber } from '../../core/numbers'
import { useCurrent } from '../../core/readers'
import type { SetRefFarMeasurement } from '../../core/records'
import { formatTimeStamp } from '../../core/times'
import { formatDecimalNumber } from '../../i18n/decimals'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { getOwnReference, isReferencePowerLow } from '../../measurement/setReference'
import { ActionButton } from '../../ui/ActionButton'
import { classNames } from '../../ui/classNames'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Modal } from '../../ui/Modal'
import { Picture } from '../../ui/Picture'
import styles from './SetReferenceDetails.module.css'

interface MeasurementRowProps {
  label: string
  measurement?: SetRefFarMeasurement
  /** Of the row's test identifiers. */
  end: 'main' | 'remote'
}

const levelText = (level: unknown): string => {
  const value = readNumber(level)
  return value === undefined ? '' : formatDecimalNumber(value, 2)
}

/** A level too weak for the tester stands out. */
const Level = ({
  level,
  testID,
}: {
  level: SetRefFarMeasurement['Loss_ShortWaveLength']
  testID: string
}) => (
  <td
    className={classNames(isReferencePowerLow([{ Loss_ShortWaveLength: level }]) && styles.low)}
    data-testid={testID}
  >
    {levelText(level)}
  </td>
)

const MeasurementRow = ({ label, measurement, end }: MeasurementRowProps) => (
  <tr>
    <th scope="row" data-testid={`${end}Label`}>
      {label}
    </th>
    <Level level={measurement?.Loss_ShortWaveLength} testID={`${end}dbmShort`} />
    <Level level={measurement?.Loss_LongWaveLength} testID={`${end}dbmLong`} />
  </tr>
)

/** The short wavelength first. */
function wavelengthTexts(): [string, string] {
  const texts = strings.SetReference
  if (!isMultimodeJob(CurrentProfile)) return [texts.ONETHREEONEZERO, texts.ONEFIVEFIVEZERO]
  const [short, long] = getResolvedFiberDeviceType({
    deviceType: CurrentDeviceInfo.FiberDeviceType,
    profileType: CurrentProfile.ProfileType,
  })
  return [formatString(texts.EIGHTFIFTY, short), formatString(texts.ONETHREEZEROZERO, long)]
}

function jumperText(method: string | undefined): string {
  const { ONEJUMPER, TWOJUMPER, THREEJUMPER } = strings.JumperMethod
  if (method === JumperType.TWOJUMPER) return TWOJUMPER
  return method === JumperType.THREEJUMPER ? THREEJUMPER : ONEJUMPER
}

interface ReferenceTableProps {
  near?: SetRefFarMeasurement
  /** Only where a far tester took part. */
  far?: SetRefFarMeasurement | null
  date: string | null
}

/** The levels of a reference, with a word to those that are too weak. */
export function ReferenceTable({ near, far = null, date }: ReferenceTableProps) {
  const texts = strings.SetReference
  const [short, long] = useCurrent(wavelengthTexts)
  return (
    <>
      <table className={styles.table}>
        <thead>
          <tr>
            <th scope="col" data-testid="lambdaLabel">
              {texts.LAMBDA}
            </th>
            <th scope="col" data-testid="shortWaveLength">
              {short}
            </th>
            <th scope="col" data-testid="longWaveLength">
              {long}
            </th>
          </tr>
        </thead>
        <tbody>
          <MeasurementRow label={texts.NEAR} measurement={near} end="main" />
          {far !== null && <MeasurementRow label={texts.FAR} measurement={far} end="remote" />}
          <tr>
            <th scope="row" data-testid="dateLabel">
              {texts.DATE}
            </th>
            <td colSpan={2} data-testid="setrefDate">
              {date}
            </td>
          </tr>
        </tbody>
      </table>
      {isReferencePowerLow([near, far ?? undefined]) && (
        <p className={styles.error} role="alert" data-testid="setRefRefPowerTooLowError">
          {texts.REFERENCE_POWER_TOO_LOW}
        </p>
      )}
    </>
  )
}

interface DetailsProps {
  deviceSetup?: SelectedSetup | ''
  jumperMethod?: JumperType
  /** Offers the next step and a way to put it off. */
  isSuccessFlow?: boolean
  successMessage?: string
  warningMessage?: string
  /** Empty texts hide their buttons. */
  leftButtonLabel?: string
  rightButtonLabel?: string
  onpressLeft?: () => void
  onpressRight?: () => void
  onpressOK?: () => void
  /** The phone's back button. */
  onRequestClose?: () => void
}

/** What the reference cords let through, and when that was measured. */
export default function Set_ReferenceDetailsComponent({
  deviceSetup,
  jumperMethod,
  isSuccessFlow = false,
  successMessage = strings.SetReference.TRC_NEXT_STEP,
  warningMessage,
  leftButtonLabel = strings.SetReference.TRC_BUTTON,
  rightButtonLabel = strings.SetReference.LATER_BUTTON,
  onpressLeft,
  onpressRight,
  onpressOK,
  onRequestClose,
}: DetailsProps) {
  const reference = useCurrent(getOwnReference)
  const texts = strings.SetReference
  const isDualEnded = deviceSetup === SelectedSetup.DE
  const { LOOPBACK, DUAENDED } = strings.SetupType
  return (
    <Modal onRequestClose={onRequestClose} label={texts.SETREFDETAILS} testID="SetReferenceDetails">
      <div className={styles.card}>
        <h2 data-testid="setRefTitle">{texts.SETREFDETAILS}</h2>
        <p data-testid="setupTypeLabel">
          {`${deviceSetup === SelectedSetup.LL ? LOOPBACK : DUAENDED} , ${jumperText(jumperMethod)}`}
        </p>
        <p data-testid="setupTypeValue">{` ${texts.REFPOWER}`}</p>
        <ReferenceTable
          near={reference?.NearMeasurement}
          far={isDualEnded ? reference?.FarMeasurement : null}
          date={formatTimeStamp(reference?.TimeStamp)}
        />
        {isSuccessFlow && successMessage && <p className={styles.next}>{successMessage}</p>}
        {warningMessage && (
          <p className={styles.error} role="alert" data-testid="setRefLongLengthError">
            <Picture source={IMAGE_CONSTANT.Warning} size={20} />
            {warningMessage}
          </p>
        )}
        <div className={styles.buttons}>
          {isSuccessFlow ? (
            <>
              {leftButtonLabel && (
                <ActionButton
                  label={leftButtonLabel}
                  onPress={onpressLeft}
                  testID="setRefPopupLeftClick"
                />
              )}
              {rightButtonLabel && (
                <ActionButton
                  tag={leftButtonLabel ? 'negative' : 'positive'}
                  label={rightButtonLabel}
                  onPress={onpressRight}
                  testID="setRefPopupRightClick"
                />
              )}
            </>
          ) : (
            <ActionButton label={leftButtonLabel} onPress={onpressOK} testID="setRefPopupOkClick" />
          )}
        </div>
      </div>
    </Modal>
  )
}
