import { App } from '@capacitor/app'
import { Listeners } from './listeners'

export interface Lifecycle {
  /** Each subscription answers with the function that removes it. */
  onForeground(listener: () => void): () => void
  onBackground(listener: () => void): () => void
  /** The phone's back button, or Escape. The newest listener is asked first; true means that it was handled. */
  onBack(listener: () => boolean): () => void
  /** Missing where only the user can close the app, as in a browser. */
  exitApp?(): Promise<void>
  /** The caller never hears of it again: what still waits for its turn ends with the app. */
  restartApp(): Promise<void>
}

function createVisibility() {
  const foreground = new Listeners<[]>()
  const background = new Listeners<[]>()
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'visible') foreground.call()
    else background.call()
  })
  return {
    onForeground: (listener: () => void) => foreground.add(listener),
    onBackground: (listener: () => void) => background.add(listener),
  }
}

const reload = (): Promise<never> => {
  location.reload()
  return new Promise(() => {})
}

/** A keyboard has no back button. */
function listenToEscape(back: Listeners<[]>): void {
  addEventListener('keydown', ({ key, isComposing, repeat }) => {
    if (key === 'Escape' && !isComposing && !repeat) back.askNewestFirst()
  })
}

/** More than the screens that a user opens on top of each other. */
const MOST_BACK_STEPS = 20

/**
 * The browser's back button goes back in its history, so each tap adds an entry there for the button
 * to use up: the app decides first, and only when it has nothing to go back to, the page is left.
 * An entry made without a tap would be skipped by the browser.
 */
function createBackButton(): Pick<Lifecycle, 'onBack'> {
  const back = new Listeners<[]>()
  let steps = Number(history.state ?? 0)
  const addStep = () => {
    if (steps < MOST_BACK_STEPS) history.pushState(++steps, '')
  }
  addEventListener('click', addStep, { capture: true })
  addEventListener('popstate', ({ state }) => {
    const before = steps
    steps = Number(state ?? 0)
    if (steps < before && !back.askNewestFirst()) history.go(-steps - 1)
  })
  listenToEscape(back)
  return { onBack: listener => back.add(listener) }
}

export function createBrowserLifecycle(): Lifecycle {
  return {
    ...createVisibility(),
    ...createBackButton(),
    restartApp: reload,
  }
}

export function createCapacitorLifecycle(): Lifecycle {
  const back = new Listeners<[]>()
  void App.addListener('backButton', () => {
    if (!back.askNewestFirst()) void App.minimizeApp()
  })
  listenToEscape(back)
  return {
    ...createVisibility(),
    onBack: listener => back.add(listener),
    exitApp: () => App.exitApp(),
    restartApp: reload,
  }
}
