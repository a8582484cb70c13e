// Nothing leads here: the bar of the home screen is `NewBottomTabs.tsx`.
import {
  createNavigatorFactory,
  type DefaultNavigatorOptions,
  type ParamListBase,
  type TabActionHelpers,
  type TabNavigationState,
  TabRouter,
  type TabRouterOptions,
  useNavigationBuilder,
} from '@react-navigation/core'
import { type ComponentType, useState } from 'react'
import { useAppSelector } from '../../core/store'
import { strings } from '../../i18n/strings'
import { Freeze } from '../../ui/Freeze'
import { IMAGE_CONSTANT, type ImageSource } from '../../ui/images'
import type { RouteName } from '../../ui/navigation'
import { Picture } from '../../ui/Picture'
import { type RouteTable, ScreenStack } from '../../ui/StackView'
import { screens } from '../screens'
import styles from './BottomTab.module.css'

declare module '../../ui/navigation' {
  interface Routes {
    BottomTab: undefined
  }
}

interface TabOptions {
  icon: ImageSource
  label: () => string
}
type TabState = TabNavigationState<ParamListBase>

const ICON_SIZE = 26
const OPEN = '#6652F1'
const CLOSED = '#999999'

function TabNavigator(
  props: DefaultNavigatorOptions<
    ParamListBase,
    undefined,
    TabState,
    TabOptions,
    Record<string, never>,
    unknown
  >,
) {
  const { state, descriptors, navigation, NavigationContent } = useNavigationBuilder<
    TabState,
    TabRouterOptions,
    TabActionHelpers<ParamListBase>,
    TabOptions,
    Record<string, never>
  >(TabRouter, props)
  // Nobody leaves a running test by a slip of the thumb.
  const isTesting = useAppSelector(({ autoConnectInfo }) => autoConnectInfo.startAutoTest)
  // A screen that nobody has opened must not begin to work.
  const [opened] = useState(() => new Set<string>())
  opened.add(state.routes[state.index]!.key)
  const tabs = isTesting ? state.routes.slice(0, 1) : state.routes
  return (
    <NavigationContent>
      <div className={styles.frame} data-testid="BottomTab">
        <div className={styles.screens}>
          {state.routes.map(({ key }, index) => (
            <div key={key} hidden={index !== state.index}>
              <Freeze when={index !== state.index}>
                {opened.has(key) && descriptors[key]?.render()}
              </Freeze>
            </div>
          ))}
        </div>
        <nav className={styles.bar}>
          {tabs.map(({ key, name }, index) => {
            const { icon, label } = descriptors[key]!.options as TabOptions
            const isOpen = index === state.index
            return (
              <button
                key={key}
                type="button"
                aria-label={label()}
                aria-current={isOpen ? 'page' : undefined}
                onClick={() => navigation.navigate(name)}
              >
                <Picture source={icon} size={ICON_SIZE} tint={isOpen ? OPEN : CLOSED} />
              </button>
            )
          })}
        </nav>
      </div>
    </NavigationContent>
  )
}

const Tabs = createNavigatorFactory(TabNavigator)()

/** A stack of those screens that exist, the first one at its bottom; none without any. */
function createTab(...names: string[]): ComponentType | undefined {
  const routes = Object.fromEntries(
    names.flatMap(name => (name in screens ? [[name, screens[name as RouteName]]] : [])),
  ) as RouteTable
  const [first] = Object.keys(routes) as RouteName[]
  return first && (() => <ScreenStack routes={routes} initialRouteName={first} />)
}

const HomeStack = createTab(
  'SetReference',
  'Home_AutoTest',
  'AutoTestProgressScreen',
  'SummaryAutoTest',
)
const ProjectStack = createTab(
  'TestResult',
  'TestResultShow',
  'Cables',
  'SelectCablesType',
  'CreateNewLabels',
  'Limits',
  'Certification',
  'CertificationListType',
  'FiberLimit',
  'LossBudget',
  'Configurations',
  'Connectors',
  'ConnectorsList',
)
const DeviceStack = createTab(
  'FactoryMenuScreen',
  'AutomatedAutoTestScreen',
  'Home_AutoTest',
  'SetReference',
)

const tabs: [name: string, component: ComponentType | undefined, options: TabOptions][] = [
  ['Home', HomeStack, { icon: IMAGE_CONSTANT.HomeTabIcon, label: () => strings.NewBottomTab.HOME }],
  [
    'Project',
    ProjectStack,
    { icon: IMAGE_CONSTANT.ProjectTabIcon, label: () => strings.Home_screen.PROJECT },
  ],
  [
    'Settings',
    DeviceStack,
    { icon: IMAGE_CONSTANT.SettingTabIcon, label: () => strings.NewBottomTab.SETTING },
  ],
]

/** Another way through the screens: three tabs, each with a stack of its own. */
export default function BottomTab() {
  return (
    <Tabs.Navigator>
      {tabs.map(
        ([name, component, options]) =>
          component && (
            <Tabs.Screen key={name} name={name} component={component} options={options} />
          ),
      )}
    </Tabs.Navigator>
  )
}
