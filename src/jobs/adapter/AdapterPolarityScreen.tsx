import { useEffect, useMemo, useState } from 'react'
import { Polarities, ProfileType } from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import { useLiveValue } from '../../core/liveValue'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { getPolarityLabel } from '../../mpo/polarity'
import { MPOWiremapView, WiremapSize } from '../../mpo/wiremap/MPOWiremapView'
import { CustomDropdown } from '../../ui/CustomDropdown'
import type { Draft } from '../../ui/frames/draft'
import { Section } from '../../ui/Section'
import { SegmentedSelector } from '../../ui/SegmentedSelector'
import { JobEditor } from '../JobEditor'
import { useJobCopy } from '../useJobCopy'
import styles from './AdapterPolarityScreen.module.css'
import {
  ADAPTER_SIZES,
  type AdapterSetUp,
  chooseAdapter,
  choosePolarity,
  openSetUp,
  wireByHand,
} from './adapterSetUp'
import { CableLearning } from './cableLearning'
import { FiberCountField } from './FiberCountField'
import { LearnButton } from './LearnButton'

declare module '../../ui/navigation' {
  interface Routes {
    AdapterPolarity: undefined
  }
}

const toOption = (size: number) => ({ label: String(size), value: size })
const sizes = ADAPTER_SIZES.map(toOption)

/** Four names have to stand side by side. */
const smallNames = {
  display: 'inline-block',
  minWidth: '4.8rem',
  fontSize: 'var(--text-small)',
  fontWeight: 500,
}

function useLearning(draft: Draft<AdapterSetUp>): CableLearning {
  const learning = useMemo(() => new CableLearning(setUp => draft.change(setUp)), [draft])
  useEffect(() => () => learning.close(), [learning])
  return learning
}

/** How the trunk of the current job should be wired: by a rule, by hand, or as the cable that is there. */
export default function AdapterPolarityScreen() {
  const draft = useJobCopy(openSetUp)
  const setUp = useLiveValue(draft.state, ({ values }) => values)
  const learning = useLearning(draft)
  const [size, setSize] = useState<WiremapSize>(WiremapSize.Medium)
  const isPossible = useCurrent(() => CurrentProfile.ProfileType === ProfileType.MPOF)
  const texts = strings.AdapterPolarityScreen
  return (
    <JobEditor
      title={texts.TITLE}
      draft={draft}
      isPossible={isPossible}
      saveText={texts.SAVE}
      cancelText={texts.CANCEL}
      question={texts.CHANGESLOST_MSG}
      failureText={texts.SAVEFAILED_MSG}
      log={{
        back: 'Moved from adapter and polarity screen to profile details screen',
        home: 'Moved from adapter and polarity screen to home screen',
      }}
    >
      <Section className={styles.setUp}>
        <div className={styles.choice}>
          <span>{texts.ADAPTER}</span>
          <CustomDropdown
            data={sizes}
            selectedItem={toOption(setUp.adapterType)}
            onSelect={({ value }) => draft.change(chooseAdapter(setUp, value))}
            placeholder={texts.SELECT}
            label={texts.ADAPTER}
            hasAdditionalStyle
            testID="AdapterSize"
          />
        </div>
        <FiberCountField draft={draft} />
        <div className={styles.choice}>
          <span>{texts.CABLE_POLARITY}</span>
          <SegmentedSelector
            options={Object.values(Polarities).map(value => ({
              label: getPolarityLabel(value),
              value,
            }))}
            value={setUp.polarityType}
            onChange={polarity => draft.change(choosePolarity(setUp, polarity))}
            hasLongNames
            textStyle={smallNames}
          />
        </div>
      </Section>
      <Section className={styles.cable}>
        <MPOWiremapView
          fiberCount={setUp.fiberCount}
          adapterCount={setUp.adapterType}
          polarityType={setUp.polarityType}
          customMapping={setUp.wiremapConfiguration}
          editable
          onCustomMappingChange={pairs => draft.change(wireByHand(setUp, pairs))}
          size={size}
          onSizeChange={setSize}
        />
      </Section>
      <LearnButton learning={learning} />
    </JobEditor>
  )
}
