/*
 * Shows, in a sheet, the calibration rows that the connected MPO tester holds for one wavelength
 * at a time. The chosen tab is state of the screen and goes down to the list, which asks
 * `listCalibrations` for the matching rows, while serial number and dark voltage stand above it
 * whichever tab is chosen. Tester and job are read from the shared current records through
 * `useCurrent`. Closing takes two steps: `isOpen` turns false first, and navigation goes back once
 * the sheet reports `onGone`.
 */
import { useState } from 'react'
import { CurrentDeviceInfo } from '../../../core/current'
import { CurrentProfile } from '../../../core/currentProfile'
import { readNumber } from '../../../core/numbers'
import { useCurrent } from '../../../core/readers'
import { formatDecimalNumber } from '../../../i18n/decimals'
import { getCleanDeviceSerialNumber } from '../../../tester/mpoCalibration'
import { LabelText } from '../../../ui/LabelText'
import { Notice } from '../../../ui/Notice'
import { useNavigation } from '../../../ui/navigation'
import { useWayBack } from '../../../ui/overlays'
import { Sheet } from '../../../ui/Sheet'
import { TabStrip } from '../../../ui/TabStrip'
import { type CalibrationTab, describeTime, listCalibrations } from './calibrationData'
import { Figures } from './Figures'
import styles from './MPOCalibrationDataScreen.module.css'

declare module '../../../ui/navigation' {
  interface Routes {
    MPOCalibrationData: undefined
  }
}

/**
 * `as const` keeps the values as literals and `satisfies` checks them against `CalibrationTab`, so
 * a tab for which `listCalibrations` has no rows to look up fails to compile.
 */
const tabs = [
  { value: '1310', label: '1310 nm' },
  { value: '1550', label: '1550 nm' },
] as const satisfies readonly { value: CalibrationTab; label: string }[]

function Channels({ tab }: { tab: CalibrationTab }) {
  // Each row brings its own channel number. With channel 2 empty the list runs CH 1, CH 3, so
  // numbering by position here would mislabel what follows a gap.
  const rows = useCurrent(() => listCalibrations(CurrentDeviceInfo, CurrentProfile, tab))
  if (rows.length === 0) {
    return (
      <Notice
        title="No calibration data available"
        text={`No saved ${tab} nm calibration rows were found for the configured channels.`}
      />
    )
  }
  return (
    <ul className={styles.rows}>
      {rows.map(row => {
        // Compared with undefined below, because 0 dBm is a real level and has to show as a
        // number. The ADC count uses `||` instead, so a count of 0 shows as a dash.
        const power = readNumber(row.Reference_Power)
        return (
          <li key={row.channel} data-testid="CalibrationRow">
            <span className={styles.channel}>{`CH ${row.channel}`}</span>
            <div>
              <Figures
                columns={2}
                figures={[
                  { label: 'ADC Count', value: readNumber(row.ADC_Count) || '-' },
                  {
                    label: 'Reference Power',
                    value: `${power === undefined ? '-' : formatDecimalNumber(power, 2)} dBm`,
                  },
                ]}
              />
              <p>{`Calibrated: ${describeTime(row.Calibration_Timestamp)}`}</p>
            </div>
          </li>
        )
      })}
    </ul>
  )
}

/** The constants by which the connected MPO tester measures, channel by channel. */
export default function MPOCalibrationDataScreen() {
  const navigation = useNavigation()
  const [isOpen, setOpen] = useState(true)
  const [tab, setTab] = useState<CalibrationTab>('1310')
  const serialNumber = useCurrent(() => getCleanDeviceSerialNumber(CurrentDeviceInfo))
  // As with the power, a dark voltage of 0 is shown as a number and just a missing one as dashes.
  const darkVoltage = useCurrent(() => readNumber(CurrentDeviceInfo.Dark_Volt))
  // Starts the closing and leaves navigation alone; going back right here would remove the screen
  // without waiting for the sheet's `onGone`.
  const close = () => setOpen(false)
  useWayBack(close)
  return (
    <Sheet
      isOpen={isOpen}
      onGone={() => navigation.goBack()}
      title="Calibration data"
      onClose={close}
      onBackdropPress={close}
      testID="MPOCalibrationData"
    >
      <div className={styles.content}>
        <p className={styles.serialNumber}>
          <LabelText>{serialNumber || '-'}</LabelText>
        </p>
        <Figures
          figures={[
            {
              label: 'Dark Voltage',
              value: darkVoltage === undefined ? '--' : formatDecimalNumber(darkVoltage, 4),
              testID: 'SheetDarkVoltage',
            },
          ]}
        />
        <TabStrip tabs={tabs} selected={tab} onSelect={setTab} />
        <Channels tab={tab} />
      </div>
    </Sheet>
  )
}
