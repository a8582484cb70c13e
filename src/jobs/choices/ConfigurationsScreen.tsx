import { DeviceConfigurationType } from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import { isMultimodeJob } from '../../core/kinds'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { ChooseSheet } from '../../ui/frames/ChooseSheet'
import { ProfileOptionCard } from '../../ui/ProfileOptionCard'
import DeviceLayout from '../../ui/setup/DeviceLayout'
import { FiberColors } from '../../ui/theme'
import styles from './ConfigurationsScreen.module.css'
import { saveConfiguration } from './testOptions'

declare module '../../ui/navigation' {
  interface Routes {
    Configurations: undefined
  }
}

const { LL, DEUD, DEBD, SIMPLEX } = DeviceConfigurationType

/** Here only does it matter which tester is which. */
const Ends = () => (
  <span className={styles.ends}>
    <span>Main PM</span>
    <span>Remote LS</span>
  </span>
)

/** How testers and cable stand when the current job is tested. */
export default function ConfigurationsScreen() {
  const job = useCurrent(() => CurrentProfile)
  const texts = strings.Configuration
  const cards = [
    [LL, texts.LOOPBACK],
    [DEUD, texts.DUALUNI],
    [DEBD, texts.DUALBI],
    [SIMPLEX, texts.SIMPLEX],
  ] as const
  return (
    <ChooseSheet<DeviceConfigurationType>
      title={texts.CONFIGURATION}
      onChoose={saveConfiguration}
      failureText={strings.Alert.SOMETHINGWASWRONGYOURCONFIGURATIONVALUEISNOTCHANGED}
      cancelLog="Moved from Configuration screen to profile details screen"
    >
      {(choose, busy = job.Configuration) => (
        <div className={styles.cards}>
          {cards.map(([value, label]) => (
            <ProfileOptionCard
              key={value}
              label={label}
              picture={
                <span className={styles.picture}>
                  <DeviceLayout
                    configurationType={value}
                    fiberColor={isMultimodeJob(job) ? FiberColors.MM : FiberColors.SM}
                    fiberConnection={{ F1: true, F2: true }}
                    showDEBDArrows={value === DEBD}
                  />
                  {value === SIMPLEX && <Ends />}
                </span>
              }
              selected={value === busy}
              onPress={() => choose(value)}
              testID={`configuration-${value}`}
            />
          ))}
        </div>
      )}
    </ChooseSheet>
  )
}
