import { useEffect, useRef, useState } from 'react'
import { useLiveValue } from '../core/liveValue'
import { disconnectDevice } from '../tester/disconnect'
import { isUpdateOnlyTester } from '../tester/firmwareCheck'
import { rememberedLink } from '../tester/rememberedLink'
import { CommonActions, useNavigation } from '../ui/navigation'
import { useBackButton } from '../ui/overlays'
import { isUpdating } from './updateFlow'
import type { UpdateRun } from './updateRun'

/**
 * Nobody leaves while a tester receives its firmware. `isMandatory`: the tester is of no use without
 * the update, so who leaves before trying it has to let the tester go.
 */
export function useWayOut(run: UpdateRun, isMandatory: boolean) {
  const navigation = useNavigation()
  const state = useLiveValue(run.state, ({ run }) => run)
  const isClosed = isUpdating(state)
  const [isAsking, setAsking] = useState(false)
  const isReleased = useRef(false)

  const isHeld = () => isMandatory && !isReleased.current && !run.wasPressed && isUpdateOnlyTester()
  const hold = (): boolean => {
    if (isUpdating(run.state.read().run)) return true
    if (!isHeld()) return false
    setAsking(true)
    return true
  }
  const latest = useRef(hold)
  latest.current = hold
  useEffect(
    () =>
      navigation.addListener('beforeRemove', event => {
        if (latest.current()) event.preventDefault()
      }),
    [navigation],
  )
  useBackButton(hold)
  useEffect(() => {
    if (!isClosed) return
    // A browser asks before it closes the page or loads it anew.
    const keepPage = (event: Event) => event.preventDefault()
    addEventListener('beforeunload', keepPage)
    return () => removeEventListener('beforeunload', keepPage)
  }, [isClosed])

  return {
    isClosed,
    isAsking,
    leave: (go: () => void) => () => {
      if (!hold()) go()
    },
    async letTesterGo(): Promise<void> {
      isReleased.current = true
      setAsking(false)
      if (rememberedLink()) await disconnectDevice()
      const routes = [{ name: 'NewHomeScreen' }, { name: 'BleScan' }]
      navigation.dispatch(CommonActions.reset({ index: 1, routes }))
    },
  }
}
