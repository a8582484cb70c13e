import type { ConnectedPeripheral } from '../core/records'
import { type RootState, store } from '../core/store'

/** The tester that the app's state says is linked; the state outlives the app. */
export function rememberedLink(
  state: Pick<RootState, 'bleConnectInfo'> = store.getState(),
): ConnectedPeripheral | undefined {
  const { bleConnectInfo: link } = state.bleConnectInfo
  return typeof link === 'object' && link.id ? link : undefined
}
