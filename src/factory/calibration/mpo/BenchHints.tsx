import { CurrentDeviceInfo } from '../../../core/current'
import { useCurrent } from '../../../core/readers'
import { strings } from '../../../i18n/strings'
import { NoTester } from '../../../tester/NoTester'
import { StackActions, useNavigation, useRoute } from '../../../ui/navigation'
import { Remark } from '../../../ui/Remark'
import type { BenchLink } from './benchLink'
import { type BenchTexts, DISCONNECTED } from './benchTexts'
import { findSerialFault } from './cloudReadings'

interface BenchHintsProps {
  link: BenchLink
  texts: BenchTexts
}

/** Why the connected tester cannot be calibrated at all. */
export function BenchHints({ link, texts }: BenchHintsProps) {
  const navigation = useNavigation()
  const { name } = useRoute()
  const isConnected = useCurrent(() => CurrentDeviceInfo.IsConnected === true)
  const isLost = useCurrent(() => link.isLost)
  const fault = useCurrent(() => findSerialFault(texts))
  if (!isConnected) return <NoTester />
  if (isLost) {
    // It is there again, or another one is.
    const beginAnew = () => navigation.dispatch(StackActions.replace(name))
    const action = { label: strings.SetReference.RETRY, onPress: beginAnew, testID: 'BeginAnew' }
    return <Remark action={action}>{DISCONNECTED}</Remark>
  }
  return fault && <Remark testID="SerialFault">{fault}</Remark>
}
