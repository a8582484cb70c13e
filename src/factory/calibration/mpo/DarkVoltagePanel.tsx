import { useState } from 'react'
import { useLiveValue } from '../../../core/liveValue'
import { ToastService, ToastTime } from '../../../core/toastService'
import { formatDecimalNumber } from '../../../i18n/decimals'
import { ActionButton } from '../../../ui/ActionButton'
import { PopupModalComponent } from '../../../ui/PopupModalComponent'
import { Section } from '../../../ui/Section'
import { Badge } from './Badge'
import type { BenchTexts } from './benchTexts'
import styles from './DarkVoltagePanel.module.css'
import { isDarkBusy } from './darkVoltage'
import { Figures } from './Figures'
import { isWriting, type MpoBench } from './mpoBench'
import type { ReferenceReading } from './referenceReadings'

interface DarkVoltagePanelProps<Row extends ReferenceReading> {
  bench: MpoBench<Row>
  texts: BenchTexts
  /** On the button that goes on once the cable is unplugged. */
  continueText: string
  isOnline: boolean
  testID: string
}

/** What the tester measures without light, and the way to measure it anew. */
export function DarkVoltagePanel<Row extends ReferenceReading>({
  bench,
  texts,
  continueText,
  isOnline,
  testID,
}: DarkVoltagePanelProps<Row>) {
  const { dark } = bench
  const { run, volts, count, notice } = useLiveValue(dark.state)
  const isAtWork = useLiveValue(bench.state, isWriting)
  const [isAsking, setAsking] = useState(false)
  const isBusy = isDarkBusy(run)

  const ask = () => {
    if (isOnline) setAsking(true)
    else ToastService.show(texts.INTERNET_REQUIRED, 'error', ToastTime.LONG)
  }
  const start = () => {
    setAsking(false)
    void dark.save()
  }
  return (
    <Section>
      <div className={styles.panel}>
        <div className={styles.values}>
          <Figures
            columns={2}
            figures={[
              {
                label: texts.DARKVOLTAGE,
                value: volts === undefined ? '--' : `${formatDecimalNumber(volts, 4)}\u00a0V`,
                testID: 'DarkVoltage',
              },
              { label: texts.ADC_COUNT, value: count ?? '--', testID: 'DarkCount' },
            ]}
          />
          {run === 'SAVED' && <Badge kind="done">{texts.WRITTEN}</Badge>}
        </div>
        <ActionButton
          tag="negative"
          label={texts.SAVE}
          onPress={ask}
          disabled={isAtWork}
          isLoading={isBusy}
          testID={testID}
        />
      </div>
      {run === 'FAILED' && (
        <p role="alert" className={styles.failure}>
          {texts.DARK_VOLTAGE_READ_FAILED}
        </p>
      )}
      {isAsking && (
        <PopupModalComponent
          labelName={texts.DARKVOLTAGEALERTTITLE}
          descriptionName={texts.DARK_VOLTAGE_DISCONNECT_CABLE_ALERT}
          okButtonText={continueText}
          onpressOK={start}
          onpressCancel={() => setAsking(false)}
        />
      )}
      {notice && (
        <PopupModalComponent
          labelName={texts.DARKVOLTAGEALERTTITLE}
          descriptionName={notice}
          onpressOK={() => dark.dismissNotice()}
        />
      )}
    </Section>
  )
}
