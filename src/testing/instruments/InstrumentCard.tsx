import type { ReactNode } from 'react'
import { useLiveValue } from '../../core/liveValue'
import { useAppSelector } from '../../core/store'
import { strings } from '../../i18n/strings'
import { IMAGE_CONSTANT, type ImageSource } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { Section } from '../../ui/Section'
import styles from './InstrumentCard.module.css'
import { isBusy as mustWait } from './instrumentFlow'
import type { InstrumentRun, Question } from './instrumentRun'
import { StartStopButton } from './StartStopButton'

interface InstrumentSwitchProps<Choice> {
  instrument: InstrumentRun<Choice>
  /** What the user has to do with a question before it is accepted. */
  explain?: (question: Question<Choice>) => string
  /** Something has to be chosen before a start. */
  isUnready?: boolean
  testID: string
}

/** The tester takes no further command until then. */
export const useIsOneStarting = (): boolean =>
  useAppSelector(
    ({ lspmCommandSequenceInfo: tester }) => tester.isLSStarting || tester.isPMStarting,
  )

/** Starts and stops a light source or a power meter. */
export function InstrumentSwitch<Choice>({
  instrument,
  explain,
  isUnready = false,
  testID,
}: InstrumentSwitchProps<Choice>) {
  const { run, running, question } = useLiveValue(instrument.state)
  const isOneStarting = useIsOneStarting()
  const { START, STOP } = strings.LightSource_PowerMeter
  const isOn = running !== null
  const isBusy = mustWait(run, isOn)
  const isLocked = isOneStarting && !isBusy && !(isOn && instrument.instrument.isLaser)
  return (
    <>
      <StartStopButton
        label={isOn ? STOP : START}
        icon={isOn ? IMAGE_CONSTANT.PowerMeter_StopIcon : IMAGE_CONSTANT.PowerMeter_StartIcon}
        isOn={isOn}
        isBusy={isBusy}
        disabled={run === 'away' || isLocked || (isUnready && !isOn && !isBusy)}
        onPress={() => instrument.press()}
        testID={testID}
      />
      {question && (
        <PopupModalComponent
          labelName={strings.SimplexFiberCableScreen.LS_WARNING_TITLE}
          descriptionName={explain?.(question)}
          onpressOK={() => instrument.accept()}
        />
      )}
    </>
  )
}

interface InstrumentCardProps<Choice> extends InstrumentSwitchProps<Choice> {
  icon: ImageSource
  title: string
  children: ReactNode
}

/** A light source or a power meter: its name, the button that starts and stops it, and what it shows. */
export const InstrumentCard = <Choice,>({
  icon,
  title,
  children,
  ...instrument
}: InstrumentCardProps<Choice>) => (
  <Section>
    <div className={styles.head}>
      <h2 className={styles.title}>
        <Picture source={icon} size={24} />
        {title}
      </h2>
      <InstrumentSwitch {...instrument} />
    </div>
    {children}
  </Section>
)
