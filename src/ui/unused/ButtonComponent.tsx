import styles from './ButtonComponent.module.css'

/** Nothing shows this. A wide filled pill, centred in its row. */
export const ButtonComponent = ({
  labelname,
  navigateOfBtn,
}: {
  labelname?: string
  navigateOfBtn?: () => void
}) => (
  <button type="button" className={styles.button} onClick={() => navigateOfBtn?.()}>
    {labelname}
  </button>
)
