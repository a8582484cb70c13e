import { useLayoutEffect, useRef } from 'react'
import { useLiveValue } from '../../core/liveValue'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { FitText } from '../../ui/FitText'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import { Spinner } from '../../ui/Spinner'
import styles from './StepRow.module.css'
import type { Station, Step } from './station'

interface RowProps {
  label: string
  /** Nothing before there is a verdict. */
  isPassed?: boolean
  isRunning?: boolean
  isDisabled?: boolean
  /** What the operator does now. */
  isNext?: boolean
  onPress?: () => void
  testID: string
}

/** One thing to do at the bench, and what became of it. */
export function BenchRow({
  label,
  isPassed,
  isRunning,
  isDisabled,
  isNext,
  onPress,
  testID,
}: RowProps) {
  const { PASS, FAIL } = strings.PreProdTestScreen
  const { Pass_Circle, Fail_Circle, DisablePassIcon } = IMAGE_CONSTANT
  const isKnown = isPassed !== undefined
  const row = useRef<HTMLButtonElement>(null)
  // On a small phone it may lie below the wiremap.
  useLayoutEffect(() => {
    if (isNext) row.current?.scrollIntoView({ block: 'nearest' })
  }, [isNext])
  return (
    <button
      ref={row}
      type="button"
      className={styles.row}
      disabled={isDisabled}
      aria-busy={isRunning}
      aria-current={isNext ? 'step' : undefined}
      data-passed={isPassed}
      onClick={onPress}
      data-testid={testID}
    >
      <span className={styles.sign}>
        {isRunning ? (
          <Spinner size={24} />
        ) : (
          <Picture
            source={isKnown ? (isPassed ? Pass_Circle : Fail_Circle) : DisablePassIcon}
            size={24}
            label={isKnown ? (isPassed ? PASS : FAIL) : undefined}
          />
        )}
      </span>
      <span className={styles.label}>
        <FitText lines={2} smallest={0.8}>
          {label}
        </FitText>
      </span>
    </button>
  )
}

/** All that decides whether a step can start now tells its readers. */
function useCanStart(station: Station, step: Step): boolean {
  useLiveValue(station.state)
  useLiveValue(station.configuration.state)
  useLiveValue(station.document.state)
  return useCurrent(() => station.canStart(step))
}

function StepRow({ station, step, isNext }: { station: Station; step: Step; isNext: boolean }) {
  const canStart = useCanStart(station, step)
  const isRunning = useLiveValue(station.state, ({ running }) => running === step.name)
  const progress = useLiveValue(station.state, state => state.progress)
  const verdict = useLiveValue(station.state, ({ verdicts }) => verdicts[step.name])
  return (
    <BenchRow
      label={(isRunning && progress) || step.label()}
      isPassed={verdict?.isPassed}
      isRunning={isRunning}
      isDisabled={!canStart}
      isNext={isNext && canStart}
      onPress={() => station.start(step)}
      testID={`step-${step.name}`}
    />
  )
}

/** The first step without a verdict stands out. */
export function StepRows({ station, steps }: { station: Station; steps: readonly Step[] }) {
  const verdicts = useLiveValue(station.state, state => state.verdicts)
  const next = steps.find(({ name }) => !verdicts[name])
  return steps.map(step => (
    <StepRow key={step.name} station={station} step={step} isNext={step === next} />
  ))
}
