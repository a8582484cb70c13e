import { strings } from '../../i18n/strings'
import { ActionButton } from '../../ui/ActionButton'
import { Modal } from '../../ui/Modal'
import styles from './ChartModal.module.css'
import { type StatisticsProps, StatisticsView } from './StatisticsView'

interface ChartModalProps extends StatisticsProps {
  isVisible?: boolean
  /** Closes it. */
  ok: () => void
}

/** The statistics of a job over any screen. `toChartInputs` counts what it is given. */
export const ChartModal = ({ isVisible, ok, ...statistics }: ChartModalProps) => (
  <Modal
    visible={isVisible}
    label={strings.TestResults.CHART_TITLE}
    onRequestClose={ok}
    testID="ChartModal"
  >
    <div className={styles.card}>
      <StatisticsView {...statistics} />
      <div className={styles.buttons}>
        <ActionButton label={strings.ModalComponent.CLOSE} onPress={ok} testID="CloseStatistics" />
      </div>
    </div>
  </Modal>
)
