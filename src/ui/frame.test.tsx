// @vitest-environment happy-dom
import { act, screen } from '@testing-library/react'
import type { ComponentType } from 'react'
import { expect, test, vi } from 'vitest'
import {
  AutomatedAutoTestInfo,
  CurrentUser,
  setAutomatedAutoTestInfo,
  setCurrentUser,
  setTestCycleState,
  TestCycleState,
} from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { ProjectProfileModel } from '../core/records'
import {
  type ContinuousTest,
  setContinuousTestSource,
} from './AutomatedAutotestInProgressIndication'
import { BatteryView } from './BatteryView'
import { HomeBottomTabInner } from './BottomBar'
import { HeaderComponent } from './HeaderComponent'
import { HeaderComponentWithProjectAndProfile } from './HeaderComponentWithProjectAndProfile'
import { MiddleCut } from './LabelText'
import { navigationRef } from './navigation'
import { useInternetConnection } from './OfflineNote'
import { StackView } from './StackView'
import { phone, press, setUpPhone, show, textOf, wait } from './testFrame'

/**
 * Checks what surrounds the content of a screen: battery, shortened names, header, bottom bar,
 * back button and connection state. Parts that need navigation are shown by open as the only route
 * of a real StackView, and openRoutes then tells where a press has led. The header takes its data
 * from shared current state, so the tests set the job, user and running test before they open the
 * screen. The route added to the types here lets TestInner be used as a name in that stack.
 */
declare module './navigation' {
  interface Routes {
    TestInner: undefined
  }
}

setUpPhone()

/**
 * A route is loaded asynchronously, like a module with a default export; that is why open waits
 * before anything can be found on the screen.
 */
const entry = (Screen: ComponentType) => ({ load: async () => ({ default: Screen }) })
/**
 * The names run from the bottom of the stack to the top, so the last is the screen in view.
 */
const openRoutes = () => navigationRef.getRootState()?.routes.map(({ name }) => name)

/** Shows the screen in the app's stack, where home and the test hub are known. */
async function open(Screen: ComponentType): Promise<void> {
  // Home and the test hub draw nothing; they are there so that a press can navigate to them.
  // TestInner comes first and alone, which leaves no way back.
  const routes = { NewHomeScreen: entry(() => null), Home_AutoTest: entry(() => null) }
  show(<StackView routes={{ ...routes, TestInner: entry(Screen) }} initialRouteName="TestInner" />)
  await wait(10)
}

// A row holds the props, the text, and the colours of the lit parts. Without bars 20 is still red
// and 21 is green. With bars 25 lights one, 26 two and 51 three, and the percentage disappears;
// without a reading even a battery with bars says 0%. 150 is cut to 100%.
test.each<[string, Parameters<typeof BatteryView>[0], string, string[]]>([
  ['no reading', { hasBars: true }, '0%', []],
  ['a text that is no number', { batteryPercentage: 'abc' }, '0%', []],
  ['empty', { batteryPercentage: 0 }, '0%', []],
  ['low', { batteryPercentage: 20 }, '20%', ['#ea6565']],
  ['enough', { batteryPercentage: '21' }, '21%', ['#b9d5ab']],
  ['more than full', { batteryPercentage: 150 }, '100%', ['#b9d5ab']],
  ['one bar', { hasBars: true, batteryPercentage: 25 }, '', ['#ea6565']],
  ['two bars', { hasBars: true, batteryPercentage: 26 }, '', Array(2).fill('#eeee94ff')],
  ['three bars', { hasBars: true, batteryPercentage: 51 }, '', Array(3).fill('#b9d5ab')],
])('a battery with %s', (_, props, text, lit) => {
  show(<BatteryView {...props} batteryState="Discharging" />)
  const battery = screen.getByRole('img')
  // Unlit parts have the grey that is filtered out here, with or without an alpha part after it,
  // so only the lit ones remain, in document order.
  const colors = [...battery.querySelectorAll<HTMLElement>('[style]')]
    .map(({ style }) => style.background.toLowerCase())
    .filter(color => !color.startsWith('#b8b8b8'))
  expect([battery.textContent, colors]).toEqual([text, lit])
  expect(battery.querySelector('img')).toBeNull()
})

// The second text is the end that must stay whole. 'HQ-North-0012-B' has no space and keeps its
// last 8 characters, the wide Japanese ones keep 4, and 'Floor 12 B' starts at a word. Each 🏢 is
// two UTF-16 units, so a cut counted in units could split one.
test.each([
  ['Port', 'Port'],
  ['HQ-North-0012-B', 'h-0012-B'],
  ['Hospital East', 'East'],
  ['Old Town Hall, Floor 12 B', 'Floor 12 B'],
  ['本社ビル新館東棟', '新館東棟'],
  ['Tower 🏢🏢🏢🏢🏢', '🏢🏢🏢🏢🏢'],
])('%s keeps its end, however narrow its place is', (name, end) => {
  show(<MiddleCut>{name}</MiddleCut>)
  // The name is divided between elements but not shortened in the document: its parts together
  // still give all of it.
  expect(document.body.textContent).toBe(name)
  expect(screen.getByText(end).lastChild?.textContent).toBe(end)
})

test('the project header shows a copper job with its pinout and cable', async () => {
  // The fields are copied onto a new model, later ones winning, so the job keeps the model's
  // prototype and CurrentProfile itself is not changed.
  const job = Object.assign(new ProjectProfileModel(), CurrentProfile, {
    ProfileType: 'LPCU',
    TestOption: 'T568B',
    ProfileName: 'Floor 3',
    Project: { Name: 'North' },
    Cable: { Name: 'Cat 6A', NoOfPairs: 4 },
  })
  setCurrentProfile(job)
  setCurrentUser({ ...CurrentUser, isLocal: false })
  await open(() => (
    <HeaderComponentWithProjectAndProfile
      testOptionTextVisible
      cableTextVisible
      LocalProjectStaus={false}
      jobLockStatus
    />
  ))
  // Each name stands for two test IDs, such as cableLabel and cableValue.
  const names = ['projectName', 'jobName', 'testOption', 'cable']
  expect(names.map(name => [textOf(`${name}Label`), textOf(`${name}Value`)])).toEqual([
    ['Project', 'North'],
    ['Job', 'Floor 3'],
    ['Pinout', 'T568B'],
    ['Cable', 'Cat 6A (4 Pairs)'],
  ])
  expect(screen.queryByTestId('cloudProjectIcon')).not.toBeNull()
  expect(screen.queryByTestId('jobLockIcon')).not.toBeNull()
})

test('a running continuous test shows in the header and can be stopped there', async () => {
  // read returns this variable afresh at each call, and tell becomes the listener that the header
  // subscribes with. A step of the test is therefore a new object first and a call of tell after
  // it; the other way round the header would read the old numbers.
  let test: ContinuousTest = { completed: 3, started: 10 }
  let tell = () => {}
  // The fake stop lowers the flag that marks the test as running, which is raised below before the
  // screen opens.
  const stop = vi.fn(() =>
    setAutomatedAutoTestInfo({ ...AutomatedAutoTestInfo, AutomatedAutoTestIsInProgress: false }),
  )
  setContinuousTestSource({
    subscribe(listener) {
      tell = listener
      return () => {}
    },
    read: () => test,
    stop,
  })
  setAutomatedAutoTestInfo({ ...AutomatedAutoTestInfo, AutomatedAutoTestIsInProgress: true })
  setTestCycleState({ isActive: true })
  await open(() => <HeaderComponent title="Cables" />)
  test = { completed: 4, started: 11 }
  act(() => tell())
  act(() => screen.getByRole('button', { name: 'Stop Continuous Test' }).click())
  // The text of the title includes the count beside it, completed before started: 'Cables' and
  // '4/11'.
  expect(textOf('title_headerComponent')).toBe('Cables4/11')

  // The stop button only asks; the test ends, and the hub opens, once the question is confirmed.
  press('errOkBtn')
  await wait(10)
  expect(stop).toHaveBeenCalledOnce()
  expect(TestCycleState.isActive).toBe(false)
  expect(openRoutes()).toEqual(['TestInner', 'Home_AutoTest'])
})

test('the inner bottom bar leads home where there is no way back', async () => {
  await open(() => <HomeBottomTabInner />)
  press('BackBtnClick')
  await wait(10)
  expect(openRoutes()).toEqual(['TestInner', 'NewHomeScreen'])
})

function Connection() {
  // React draws nothing for a bare false, so the answer is turned into text.
  return <p data-testid="online">{String(useInternetConnection())}</p>
}

test('a screen counts as offline until the phone has answered, and follows it from then on', async () => {
  show(<Connection />)
  expect(textOf('online')).toBe('false')
  // The phone answers asynchronously; even a wait of 0 lets that answer arrive.
  await wait(0)
  expect(textOf('online')).toBe('true')
  act(() => phone.network.setOnline(false))
  expect(textOf('online')).toBe('false')
})

test.each([
  ['a phone, which asks whether to close the app,', true, 'TestInner'],
  ['a browser, where there is nothing to close,', false, 'NewHomeScreen'],
])('the back button of %s leads to %3$s', async (_, canExit, screenThen) => {
  // A missing exitApp is what marks the browser.
  if (!canExit) Object.assign(phone.lifecycle, { exitApp: undefined })
  await open(() => <HomeBottomTabInner />)
  // With exitApp the press returns false and the route stays. Without it the press returns true,
  // and home is on top.
  act(() => void expect(phone.lifecycle.pressBack()).toBe(!canExit))
  expect(openRoutes()?.at(-1)).toBe(screenThen)
})
