import { useCallback, useEffect, useState } from 'react'
import { useFocusEffect, useNavigation } from '../../ui/navigation'
import { toHub } from '../routes'
import { LiveTest, type LiveTestParams } from './liveTest'

/** The test of a screen. It begins when the screen opens. */
export function useLiveTest(params: LiveTestParams, hasSummary?: boolean): LiveTest {
  const navigation = useNavigation()
  const [test] = useState(
    () => new LiveTest(params, () => navigation.dispatch(toHub()), hasSummary),
  )
  useEffect(() => test.setParams(params), [test, params])
  useEffect(() => test.open(), [test])
  useFocusEffect(useCallback(() => test.focus(), [test]))
  return test
}
