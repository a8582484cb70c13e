// @vitest-environment happy-dom
import { act, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { ShareOutcome } from '../../platform/share'
import { CommonActions, navigationRef } from '../../ui/navigation'
import { type RouteTable, StackView } from '../../ui/StackView'
import { phone, press, setUpPhone, show, wait } from '../../ui/testFrame'
import { storeJob } from '../jobFixture'
import ReportOptionsScreen from './ReportOptionsScreen'
import { choices } from './reportChoices'

setUpPhone()

/**
 * Draws nothing; these routes only have to take their place on the stack.
 */
const blank = { load: async () => ({ default: () => null }) }
const routes = {
  NewHomeScreen: blank,
  ReportOptions: { load: async () => ({ default: ReportOptionsScreen }), isTransparent: true },
  TestScreen: blank,
} as RouteTable

async function navigate(name: string, params?: object) {
  act(() => navigationRef.dispatch(CommonActions.navigate(name, params)))
  await wait(0)
}

/**
 * Names from the bottom of the stack to the top.
 */
const openScreens = () => navigationRef.getRootState()?.routes.map(({ name }) => name)

test('a report that ends while a test lies over its dialog leaves none behind', async () => {
  await storeJob('a')
  choices.change({ format: 'csv' })
  show(<StackView routes={routes} initialRouteName="NewHomeScreen" />)
  await navigate('ReportOptions', { projectNames: ['Tower'] })
  press('btnExportOK')
  // The button for the columns appears once the jobs have been read, which takes a while after the
  // press.
  await vi.waitFor(() => screen.getByTestId('btnCSVExport'))
  // Replaced below by the `resolve` of the share's promise, so that the test decides when the
  // phone answers.
  let answer = (_: ShareOutcome) => {}
  const share = vi.spyOn(phone.share, 'shareFile').mockReturnValueOnce(
    new Promise(resolve => {
      answer = resolve
    }),
  )
  press('btnCSVExport')
  await vi.waitFor(() => expect(share).toHaveBeenCalled())
  // The test screen comes on top while the share is still unanswered.
  await navigate('TestScreen')
  // A shared file ends the dialog, which must take its own screen from under `TestScreen`. Simply
  // removing the top screen would close the test and leave the dialog.
  await act(async () => answer('shared'))
  expect(openScreens()).toEqual(['NewHomeScreen', 'TestScreen'])
})
