import type { CSSProperties } from 'react'
import { strings } from '../../../i18n/strings'
import { RadioButton } from '../../../ui/RadioButton'
import styles from './EthernetWireChart.module.css'
import { ALL_WIRES, isReached, pairs, wires } from './toneChoices'

interface EthernetWireChartProps {
  /** The code of a wire, a pair or all; 0 for none. */
  toneOnWire: number
  onSelectionChange: (target: number) => void
  disabled?: boolean
}

/** The wires of a cable, of which one, a pair or all can be chosen. */
export function EthernetWireChart({
  toneOnWire,
  onSelectionChange,
  disabled,
}: EthernetWireChartProps) {
  const choice = (label: string, target: number) => (
    <RadioButton
      label={label}
      value={target}
      selected={isReached(target, toneOnWire) ? target : undefined}
      onSelecting={() => target !== toneOnWire && onSelectionChange(target)}
      disabled={disabled}
      width="100%"
      testID={`tone-${target}`}
    />
  )
  return (
    <div className={styles.chart}>
      <div className={styles.all}>{choice(strings.SummaryAutoTestScreen.ALL, ALL_WIRES)}</div>
      {wires.map(({ pin, target, pair, isStriped }) => (
        <div
          key={target}
          className={styles.wire}
          style={{ '--wire': `var(--pair-${pair + 1})`, gridRow: target + 1 } as CSSProperties}
        >
          {choice(String(pin), target)}
          <span className={isStriped ? styles.striped : styles.line} />
        </div>
      ))}
      {pairs.map(({ label, target }, index) => (
        <div key={target} className={styles.pair} style={{ gridRow: `${2 * index + 2} / span 2` }}>
          {choice(label, target)}
        </div>
      ))}
    </div>
  )
}
