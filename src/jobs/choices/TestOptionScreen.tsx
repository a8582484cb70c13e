/*
 * Offers the test options of the current job as cards in a sheet, those for copper with a picture
 * of their pinout. getTestOptions decides which cards there are, and a tap passes the option and
 * its details to the sheet, which is given saveTestOption to store them. The option with separate
 * IDs takes a second tap: its cards for the labelling appear beneath it once both the job and the
 * sheet's choice hold that option.
 */
import { Fragment, type ReactNode } from 'react'
import { EthernetMapConverted } from '../../copper/EthernetMapConverted'
import { TestOptionDetails, TestOptionType } from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { getTestOptionLabel, getTestOptionText } from '../../i18n/texts'
import { ChooseSheet } from '../../ui/frames/ChooseSheet'
import { ProfileOptionCard } from '../../ui/ProfileOptionCard'
import styles from './TestOptionScreen.module.css'
import { getTestOptions, saveTestOption, type TestOptionChoice } from './testOptions'

/**
 * Declaration merging adds the route of this screen to the shared list; undefined says that it
 * takes no parameters.
 */
declare module '../../ui/navigation' {
  interface Routes {
    TestOption: undefined
  }
}

const { DUPLEXFIBER_SEPARATEID: SEPARATE, CU_T568A, CU_T568B } = TestOptionType
const { SEQUENTIAL_LId, APPEND_1_2, APPEND_A_B } = TestOptionDetails

/**
 * Used for the main, remote and expected ends alike, so each wire ends where it began and the
 * picture shows no crossing.
 */
const straight = [0, 1, 2, 3, 4, 5, 6, 7]

const Pinout = ({ type }: { type: 'A' | 'B' }) => (
  <span className={styles.pinout}>
    <EthernetMapConverted
      main={straight}
      remote={straight}
      expectedMain={straight}
      type={type}
      sheildStatus
      showConfiguredPairsOnly={false}
      showHeader={false}
      DisplayRemoteId={false}
    />
  </span>
)

/**
 * Partial because fiber options have no picture: for them the lookup gives undefined.
 */
const pictures: Partial<Record<TestOptionType, ReactNode>> = {
  [CU_T568A]: <Pinout type="A" />,
  [CU_T568B]: <Pinout type="B" />,
}

interface DetailCardsProps {
  chosen: TestOptionDetails | null | undefined
  onChoose: (details: TestOptionDetails) => void
}

/** How two fibers get a label each. */
function DetailCards({ chosen, onChoose }: DetailCardsProps) {
  const texts = strings.SeparateLabel
  // Without `as const` the pairs would widen to arrays of mixed values, and `value` would no
  // longer fit what `onChoose` takes.
  const cards = [
    [SEQUENTIAL_LId, texts.SEQUENTIALLALELID],
    [APPEND_1_2, texts.APPEND_1_2],
    [APPEND_A_B, texts.APPEND_A_B],
  ] as const
  return (
    <div
      role="radiogroup"
      aria-label={strings.TestOption.DUPLEXFSEPARATEID}
      className={styles.details}
    >
      {cards.map(([value, label]) => (
        <ProfileOptionCard
          key={value}
          label={label}
          selected={value === chosen}
          onPress={() => onChoose(value)}
          testID="TestOptionDetail"
        />
      ))}
    </div>
  )
}

/** What one test of the current job covers, and under how many labels; the pinout of a copper cable. */
export default function TestOptionScreen() {
  // The job is also the default for the sheet's choice, so its own option is marked as long as the
  // sheet passes none.
  const job = useCurrent(() => CurrentProfile)
  return (
    <ChooseSheet<TestOptionChoice>
      title={getTestOptionLabel(job)}
      onChoose={saveTestOption}
      failureText={strings.Alert.SOMETHINGWASWRONGYOURCONFIGURATIONVALUEISNOTCHANGED}
      cancelLog="Moved from Test Option screen to profile details screen"
    >
      {(choose, { TestOption: chosen, TestOptionDetails: details } = job) =>
        getTestOptions(job).map(TestOption => (
          <Fragment key={TestOption}>
            <ProfileOptionCard
              label={getTestOptionText(TestOption)}
              picture={pictures[TestOption]}
              selected={TestOption === chosen}
              onPress={() => {
                // Other options clear the details, which have a meaning for separate IDs only.
                // Tapping the separate option again does nothing, or details picked earlier would
                // fall back to sequential ones. When it is newly chosen it starts with
                // SEQUENTIAL_LId, so the job is not left without details, and isLast is false
                // because a choice of details may follow.
                if (TestOption !== SEPARATE) choose({ TestOption, TestOptionDetails: null })
                else if (chosen !== SEPARATE)
                  choose({ TestOption, TestOptionDetails: SEQUENTIAL_LId }, { isLast: false })
              }}
              testID="TestOptionCard"
            />
            {/* Once they can be tapped. */}
            {TestOption === SEPARATE && job.TestOption === SEPARATE && chosen === SEPARATE && (
              <DetailCards
                chosen={details}
                onChoose={TestOptionDetails => choose({ TestOption, TestOptionDetails })}
              />
            )}
          </Fragment>
        ))
      }
    </ChooseSheet>
  )
}
