/*
 * Shows the battery registers of the connected tester while they are being read, with one button
 * that starts and stops the reading. The reading itself is done by a BatteryRegisters object that
 * belongs to this screen; its live state brings the values, the number of complete cycles and the
 * label of the button. The two text fields are for display only.
 */
import { useEffect, useState } from 'react'
import { CurrentDeviceInfo } from '../../core/current'
import { useLiveValue } from '../../core/liveValue'
import { logInfo } from '../../core/log'
import { strings } from '../../i18n/strings'
import { ActionButton } from '../../ui/ActionButton'
import { BackBottomComponent } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import cards from '../../ui/cards.module.css'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { useNavigation } from '../../ui/navigation'
import { Section } from '../../ui/Section'
import { TextField } from '../../ui/TextField'
import { BatteryRegisters } from './batteryRegisters'
import styles from './DebugScreen.module.css'

declare module '../../ui/navigation' {
  interface Routes {
    debugScreen: undefined
  }
}

/** Stands for a tester that has not told its address. */
const NO_ADDRESS = '00:00:00:00:00:00'

/** Nothing leads here. It shows how a battery charges or empties, at the maker's bench. */
export default function DebugScreen() {
  const navigation = useNavigation()
  // Created by a function so that it happens once; a new object on a later render would lose the
  // count and the running loop.
  const [registers] = useState(() => new BatteryRegisters())
  // Without this the loop would go on reading the tester after the screen is gone. The cycle under
  // way still runs to its end.
  useEffect(() => () => registers.stop(), [registers])
  // The values grow line by line within a cycle, whereas the count rises only when a cycle is
  // complete, so the two do not change together.
  const { isReading, values, count } = useLiveValue(registers.state)
  // Taken once on opening: a tester that connects later does not change the address shown. An
  // empty address is replaced just like a missing one.
  const [address] = useState(CurrentDeviceInfo.MacAddress || NO_ADDRESS)
  const note = () => logInfo('Moved Set-Ref screen to home screen')
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={strings.SetReference.SELECTREFERENCE} />
      <main className={cards.scrolling} data-testid="debugScreen">
        <Section className={styles.card}>
          <TextField
            className={styles.field}
            value={address}
            isEditable={false}
            label="Mac address"
            testID="macInput"
          />
          <TextField
            className={styles.field}
            value="Timeout is disabled for now"
            isEditable={false}
            label="Timeout (seconds)"
            testID="timeoutInput"
          />
          <output className={styles.values} aria-live="off" data-testid="BatteryValues">
            {`count: ${count}\nValues: ${values}`}
          </output>
        </Section>
      </main>
      <div className={styles.foot}>
        <ActionButton
          label={isReading ? 'Stop Reading' : 'Read Value'}
          onPress={() => (isReading ? registers.stop() : registers.start())}
          testID="ReadButton"
        />
      </div>
      <BackBottomComponent
        onclickBack={() => {
          note()
          navigation.goBack()
        }}
        onclickHome={() => {
          note()
          navigation.navigate('NewHomeScreen')
        }}
      />
    </CustomScreen>
  )
}
