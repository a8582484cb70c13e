import {
  BaseNavigationContainer,
  createNavigatorFactory,
  type DefaultNavigatorOptions,
  type ParamListBase,
  type StackActionHelpers,
  type StackNavigationState,
  StackRouter,
  type StackRouterOptions,
  useNavigationBuilder,
} from '@react-navigation/core'
import { type ComponentType, useEffect, useState } from 'react'
import { CurrentSettingsInfo } from '../core/current'
import { logError } from '../core/log'
import { useCurrent } from '../core/readers'
import { CurrentLanguage } from '../i18n/strings'
import { Freeze } from './Freeze'
import { MissingPage } from './MissingPage'
import { navigationRef, type RouteName, useNavigation } from './navigation'
import { OverlayHost } from './overlays'
import styles from './StackView.module.css'

interface RouteEntry {
  /** Loads the screen when it is first opened. */
  load: () => Promise<{ default: ComponentType }>
  /** Shows the screen beneath it, which goes on drawing. */
  isTransparent?: boolean
}

export type RouteTable = { [Name in RouteName]?: RouteEntry }

interface StackOptions {
  isTransparent?: boolean
}

type StackState = StackNavigationState<ParamListBase>

/** `navigate` closes what lies over a route that is already open, unless told otherwise. */
function ReturningStackRouter(options: StackRouterOptions): ReturnType<typeof StackRouter> {
  const router = StackRouter(options)
  return {
    ...router,
    getStateForAction(state, action, actionOptions) {
      if (action.type !== 'NAVIGATE') return router.getStateForAction(state, action, actionOptions)
      const payload = { ...action.payload, pop: action.payload.pop ?? true }
      return router.getStateForAction(state, { ...action, payload }, actionOptions)
    },
  }
}

function StackNavigator(
  props: DefaultNavigatorOptions<
    ParamListBase,
    undefined,
    StackState,
    StackOptions,
    Record<string, never>,
    unknown
  >,
) {
  const { state, descriptors, NavigationContent } = useNavigationBuilder<
    StackState,
    StackRouterOptions,
    StackActionHelpers<ParamListBase>,
    StackOptions,
    Record<string, never>
  >(ReturningStackRouter, props)
  const lowestSeen = state.routes.findLastIndex(
    ({ key }, index) => index === 0 || !descriptors[key]?.options.isTransparent,
  )
  return (
    <NavigationContent>
      {state.routes.map(({ key }, index) => (
        <div
          key={key}
          className={styles.scene}
          hidden={index < lowestSeen}
          inert={index < state.index}
        >
          <Freeze when={index < lowestSeen}>
            <OverlayHost isCovered={index < state.index}>{descriptors[key]?.render()}</OverlayHost>
          </Freeze>
        </div>
      ))}
    </NavigationContent>
  )
}

const createStack = createNavigatorFactory(StackNavigator)

interface ScreenEntry extends RouteEntry {
  loaded?: ComponentType
}

/** The screen before it stays in view until there is something to see. */
const optionsOf = ({ isTransparent, loaded }: ScreenEntry): StackOptions => ({
  isTransparent: isTransparent || !loaded,
})

/** A screen that takes longer says so. */
const UNNOTICED_MS = 500

/** Not by `lazy`: React shows what it had to wait for only after 300 ms. */
function createScreen(entry: ScreenEntry): ComponentType {
  return () => {
    const navigation = useNavigation()
    const [Screen, setScreen] = useState(() => entry.loaded)
    const [state, setState] = useState<'new' | 'loading' | 'failed'>('new')
    const open = () =>
      entry.load().then(
        module => {
          entry.loaded = module.default
          setScreen(() => entry.loaded)
          navigation.setOptions(optionsOf(entry))
        },
        error => {
          logError(`A screen cannot be loaded | ${error}`)
          setState('failed')
        },
      )
    const retry = () => {
      setState('loading')
      void open()
    }
    // biome-ignore lint/correctness/useExhaustiveDependencies: only the user asks again
    useEffect(() => {
      if (entry.loaded) return
      void open()
      const timer = setTimeout(
        () => setState(now => (now === 'new' ? 'loading' : now)),
        UNNOTICED_MS,
      )
      return () => clearTimeout(timer)
    }, [])
    // Whatever formats a text reads them.
    useCurrent(() => CurrentSettingsInfo)
    useCurrent(() => CurrentLanguage)
    if (Screen) return <Screen />
    return state !== 'new' && <MissingPage onRetry={state === 'failed' ? retry : undefined} />
  }
}

interface StackViewProps {
  routes: RouteTable
  initialRouteName: RouteName
}

/**
 * A stack of screens. All of them stay alive; those that are covered are hidden and not drawn again
 * until they are seen.
 */
export function ScreenStack({ routes, initialRouteName }: StackViewProps) {
  const [{ Navigator, Screen }] = useState(createStack)
  const [screens] = useState(() =>
    Object.entries(routes).map(([name, route]) => {
      const entry: ScreenEntry = { ...route }
      return { name, component: createScreen(entry), options: () => optionsOf(entry) }
    }),
  )
  return (
    <Navigator initialRouteName={initialRouteName}>
      {screens.map(screen => (
        <Screen key={screen.name} {...screen} />
      ))}
    </Navigator>
  )
}

/** The app's own stack. Screens may hold further stacks. */
export const StackView = (props: StackViewProps) => (
  <BaseNavigationContainer ref={navigationRef}>
    <ScreenStack {...props} />
  </BaseNavigationContainer>
)
