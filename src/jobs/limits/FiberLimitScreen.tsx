/*
 * Offers the three kinds of limits and pushes the first screen of the one chosen.
 */
import { strings } from '../../i18n/strings'
import { ChooseScreen } from '../../ui/frames/ChooseScreen'
import { useNavigation } from '../../ui/navigation'

declare module '../../ui/navigation' {
  interface Routes {
    FiberLimit: undefined
  }
}

/**
 * The const assertion keeps each text a literal key of strings.FiberLimit and each route a literal
 * name, so the compiler checks both. A route added here must be one that opens without params,
 * because onChoose passes none.
 */
const kinds = [
  { text: 'CERTIFICATION', route: 'Certification' },
  { text: 'LOSSBUDGET', route: 'LossBudget' },
  { text: 'APPLIMIT', route: 'AppCertiStandardList' },
] as const

/** The kinds of limits that a fiber job can have. */
export default function FiberLimitScreen() {
  const navigation = useNavigation()
  return (
    <ChooseScreen
      title={strings.FiberLimit.LIMIT}
      load={async () => kinds}
      row={{ text: ({ text }) => strings.FiberLimit[text], leadsOn: true, testID: 'LimitKind' }}
      onChoose={({ route }) => navigation.push(route)}
      log={{
        back: 'Moved from limit type screen to limit screen',
        home: 'Moved from limit type screen to home screen',
      }}
    />
  )
}
