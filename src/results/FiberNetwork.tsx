import { useMemo } from 'react'
import { Status } from '../core/constants'
import { strings } from '../i18n/strings'
import { IMAGE_CONSTANT } from '../ui/images'
import { Notice } from '../ui/Notice'
import { Picture } from '../ui/Picture'
import { RadioButton } from '../ui/RadioButton'
import styles from './FiberNetwork.module.css'

export interface NetworkResult {
  Limit_Name: string
  RESULT: string
}

interface FiberNetworkProps {
  filterData: readonly NetworkResult[]
  /** Leaves out the failed ones, and the choice. */
  onlyPass?: boolean
  /** The caller keeps the choice and the rows that go with it. */
  checkRadioForNetwork: (choice: string) => void
  defaultselected: string
}

/** The network applications that a measured link carries, or fails. */
export function FiberNetwork({
  filterData,
  onlyPass = false,
  checkRadioForNetwork,
  defaultselected,
}: FiberNetworkProps) {
  const { ALL, PASS, FAIL, INSPECTION_NONE: none } = strings.SummaryAutoTestScreen
  const choices = [
    { label: ALL, value: 'All', testID: 'ntwkAllRadio' },
    { label: PASS, value: Status.PASS, testID: 'ntwkPassRadio' },
    { label: FAIL, value: Status.FAIL, testID: 'ntwkFailRadio' },
  ].filter(({ value }) => !onlyPass || value === Status.PASS)
  const rows = useMemo(
    () => filterData.filter(({ RESULT }) => !onlyPass || RESULT === Status.PASS),
    [filterData, onlyPass],
  )
  return (
    <section className={styles.network} data-testid="FiberNetwork">
      <div role="radiogroup" className={styles.choices}>
        {choices.map(choice => (
          <RadioButton
            key={choice.value}
            {...choice}
            selected={defaultselected}
            onSelecting={checkRadioForNetwork}
          />
        ))}
      </div>
      {onlyPass && rows.length === 0 && (
        <Notice text={`${strings.TestResults.CSVNETWORK}: ${none}`} />
      )}
      <ul className={styles.rows}>
        {rows.map(({ Limit_Name, RESULT }) => {
          const isPass = RESULT === Status.PASS
          return (
            <li key={Limit_Name}>
              <span data-testid="network-list-item">{Limit_Name}</span>
              <Picture
                source={
                  isPass ? IMAGE_CONSTANT.NetworkLimitPassIcon : IMAGE_CONSTANT.NetworkLimitFailIcon
                }
                size={20}
                label={isPass ? PASS : FAIL}
              />
            </li>
          )
        })}
      </ul>
    </section>
  )
}
