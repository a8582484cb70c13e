import type { ReactNode } from 'react'
import {
  DeviceConfigurationType,
  JumperType,
  ProfileType,
  SelectedSetup,
} from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import { isMultimodeJob } from '../../core/kinds'
import { useLiveValue } from '../../core/liveValue'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { classNames } from '../../ui/classNames'
import DeviceLayout from '../../ui/setup/DeviceLayout'
import JumperLine from '../../ui/setup/JumperLine'
import { FiberColors } from '../../ui/theme'
import styles from './SetReferenceChoices.module.css'
import { isReferenceBusy } from './setReferenceFlow'
import type { SetReferenceRun } from './setReferenceRun'

interface ChoiceProps {
  label: string
  isChosen: boolean
  onChoose: () => void
  children: ReactNode
  testID: string
}

const Choice = ({ label, isChosen, onChoose, children, testID }: ChoiceProps) => (
  <button
    type="button"
    className={classNames(styles.choice, isChosen && styles.chosen)}
    aria-pressed={isChosen}
    onClick={onChoose}
    data-testid={testID}
  >
    <span className={styles.picture}>{children}</span>
    <span className={styles.label}>{label}</span>
  </button>
)

const bothFibers = { F1: true, F2: true }

/** How the reference cords are joined, and between which testers. */
export function SetReferenceChoices({ run }: { run: SetReferenceRun }) {
  const { setup, jumperMethod } = useLiveValue(run.state)
  const isBusy = useLiveValue(run.state, state => isReferenceBusy(state.run))
  const texts = strings.SetReference
  const job = useCurrent(() => CurrentProfile)
  const lineColor = job.Cable.CableType === ProfileType.SMF ? FiberColors.SM : FiberColors.MM
  const jumpers = [
    { method: JumperType.ONEJUMPER, label: texts.JUMPER1 },
    { method: JumperType.TWOJUMPER, label: texts.JUMPER2 },
    { method: JumperType.THREEJUMPER, label: texts.JUMPER3 },
  ]
  const setups = [
    { value: SelectedSetup.LL, label: texts.LB, configuration: DeviceConfigurationType.LL },
    { value: SelectedSetup.DE, label: texts.DE, configuration: DeviceConfigurationType.DEUD },
  ]
  return (
    <div className={styles.choices} inert={isBusy}>
      <section className={styles.section}>
        <h2 className={styles.title}>{texts.METHOD}</h2>
        <div className={styles.jumpers}>
          {jumpers.map(({ method, label }) => (
            <Choice
              key={method}
              label={label}
              isChosen={method === jumperMethod}
              onChoose={() => run.chooseJumper(method)}
              testID={method}
            >
              <JumperLine jumperMethod={method} fiberColor={lineColor} />
            </Choice>
          ))}
        </div>
      </section>
      <section className={classNames(styles.section, styles.rest)}>
        <h2 className={styles.title}>{texts.CONFIGURATIONS}</h2>
        <div className={styles.setups}>
          {setups.map(({ value, label, configuration }) => (
            <Choice
              key={value}
              label={label}
              isChosen={value === setup}
              onChoose={() => void run.chooseSetup(value)}
              testID={value}
            >
              <DeviceLayout
                jumperMethod={jumperMethod}
                configurationType={configuration}
                fiberColor={isMultimodeJob(job) ? FiberColors.MM : FiberColors.SM}
                fiberConnection={bothFibers}
              />
            </Choice>
          ))}
        </div>
      </section>
    </div>
  )
}
