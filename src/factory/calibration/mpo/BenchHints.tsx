import { CurrentDeviceInfo } from '../../../core/current'
import { useCurrent } from '../../../core/readers'
import { NoTester } from '../../../tester/NoTester'
import { Remark } from '../../../ui/Remark'
import type { BenchTexts } from './benchTexts'
import { findSerialFault } from './cloudReadings'

/** Why the connected tester cannot be calibrated at all. */
export function BenchHints({ texts }: { texts: BenchTexts }) {
  const isConnected = useCurrent(() => CurrentDeviceInfo.IsConnected === true)
  const fault = useCurrent(() => findSerialFault(texts))
  if (!isConnected) return <NoTester />
  return fault && <Remark testID="SerialFault">{fault}</Remark>
}
