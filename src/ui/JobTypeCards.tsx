import { isMPOFeatureEnabled, ProfileType } from '../core/constants'
import { useAppDispatch, useAppSelector } from '../core/store'
import { strings } from '../i18n/strings'
import styles from './JobTypeCards.module.css'
import { ProfileOptionCard } from './ProfileOptionCard'
import { ProfileTypeColors } from './theme'

/**
 * The types of jobs that can be added. `core/state/projects.ts` has the one that is chosen at first, and
 * `core/names.ts` what the jobs of a new app are called.
 */
export function JobTypeCards() {
  const dispatch = useAppDispatch()
  const selected = useAppSelector(state => state.profileInfo.radioValue)
  const texts = strings.GeneralModalComponent
  const options = [
    {
      testID: 'option-mmf',
      label: texts.MMFIBERCERTIFICATION,
      type: ProfileType.MMF,
      accent: 'MMF',
    },
    {
      testID: 'option-smf',
      label: texts.SMFIBERCETIFICATION,
      type: ProfileType.SMF,
      accent: 'SMF',
    },
    {
      testID: 'option-atf',
      label: texts.ATFIBERCERTIFICATION,
      type: ProfileType.ATF,
      accent: 'ATF',
    },
    { testID: 'option-lpcu', label: texts.COPPERTEST, type: ProfileType.LPCU, accent: 'LCU' },
    ...(isMPOFeatureEnabled
      ? ([
          {
            testID: 'option-mpo',
            label: texts.MPOFIBERCERTIFICATION,
            type: ProfileType.MPOF,
            accent: 'MPO',
          },
        ] as const)
      : []),
    { testID: 'option-cupoe', label: texts.COPPERTESTPOE, type: ProfileType.CUPOE, accent: null },
  ] as const
  return (
    <div role="radiogroup" className={styles.options}>
      {options.map(({ testID, label, type, accent }) => (
        <ProfileOptionCard
          key={type}
          label={label}
          accent={accent ? ProfileTypeColors[accent] : undefined}
          selected={selected === type}
          disabled={type === ProfileType.CUPOE}
          onPress={() => dispatch({ type: 'SET_RADIO_VALUE', payload: type })}
          testID={testID}
        />
      ))}
    </div>
  )
}
