import { EthernetMapConverted } from '../../copper/EthernetMapConverted'
import { ConnectionType, FiberDeviceType, UnitOptions, WiremapStatus } from '../../core/constants'
import { CurrentSettingsInfo } from '../../core/current'
import { useLiveValue } from '../../core/liveValue'
import { useCurrent } from '../../core/readers'
import { calculateLengthFromCapacitance } from '../../drivers/copperPairs'
import { strings } from '../../i18n/strings'
import { ActionButton } from '../../ui/ActionButton'
import { FitText } from '../../ui/FitText'
import { Picture } from '../../ui/Picture'
import { copperPairs } from './copperRanges'
import styles from './StationHeader.module.css'
import { ImageHelpers } from './setupPictures'
import type { Station } from './station'

interface StationProps {
  station: Station
}

/** The cable at a copper device, with all its pairs. */
function CopperCable({ station }: StationProps) {
  const cable = useLiveValue(station.wiremap.state, state => state.copper)
  const constants = useLiveValue(station.document.lengthConstants)
  const unit = useCurrent(() => CurrentSettingsInfo.unitValue)
  // Until the device has learned, a cable counts as one of the usual kind.
  const length = cable?.rawLengthData?.map((value, index) =>
    calculateLengthFromCapacitance(value, constants?.[copperPairs[index]!]),
  )
  return (
    <div className={styles.wiremap} data-testid="BenchWiremap">
      <EthernetMapConverted
        {...cable}
        {...(cable && {
          main: cable.mainData,
          remote: cable.remoteData,
          short: cable.shortData,
          resistance: cable.resistanceData,
          sheildStatus: cable.shieldStatus,
          length,
        })}
        type="A"
        lengthUnit={unit ?? UnitOptions.METER}
        resistanceUnit="Ω"
        expectedMain={[]}
        showConfiguredPairsOnly={false}
      />
    </div>
  )
}

/** How the ports of a fiber device are connected. */
function FiberSetup({ station }: StationProps) {
  const fiber = useLiveValue(station.wiremap.state, state => state.fiber)
  const { MM, AT } = FiberDeviceType
  const type = station.device.FiberDeviceType
  const status = fiber?.wiremapStatus
  const isSettled = status !== undefined && status !== WiremapStatus.UNSETTLED
  const source = ImageHelpers(
    type === MM || type === AT ? 'MM' : 'SM',
    isSettled ? status : 0,
    fiber?.connectionType ?? ConnectionType.NOTHING_UNKNOWN,
  )
  return <Picture source={source} className={styles.setup} testID="BenchSetup" />
}

/** Which device is on the bench, how it is cabled, and the way to let it go. */
export function StationHeader({
  station,
  onDisconnect,
}: StationProps & { onDisconnect: () => void }) {
  const isThere = useCurrent(() => station.isThere)
  return (
    <section className={styles.card}>
      <div className={styles.device}>
        <span className={styles.name} data-testid="DeviceName">
          <FitText lines={2} smallest={0.8}>
            {station.device.Name ?? ''}
          </FitText>
        </span>
        <ActionButton
          tag="negative"
          label={strings.PreProdTestScreen.DISCONNECT}
          disabled={!isThere}
          onPress={onDisconnect}
          testID="Disconnect"
        />
      </div>
      {station.isCopper ? <CopperCable station={station} /> : <FiberSetup station={station} />}
    </section>
  )
}
