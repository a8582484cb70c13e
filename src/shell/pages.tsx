import { createRoot } from 'react-dom/client'
import { platform } from '../platform/platform'
import { DAMAGED_STORE } from '../platform/valueTable'
import { StartProblemPage } from './StartProblemPage'

const root = createRoot(document.getElementById('root')!)

export const showProblem = (text: string): void => root.render(<StartProblemPage text={text} />)

/** Until the user has read it, it comes back at each start. */
async function tellOfDamage(): Promise<void> {
  const text =
    'The projects and results on this device are damaged and cannot be opened. Marvex starts empty and keeps the damaged file. Ask support to recover it before you clear any browser data.'
  await new Promise<void>(resolve =>
    root.render(<StartProblemPage text={text} action="Continue" onPress={resolve} />),
  )
  await platform.keyValue.remove(DAMAGED_STORE)
}

/** The platform must be running. */
export async function showApp(): Promise<void> {
  // An app that cannot read what it has saved would take its user for a new one.
  const [{ default: App }, damagedStore] = await Promise.all([
    import('./App'),
    platform.keyValue.get(DAMAGED_STORE),
  ])
  if (damagedStore) await tellOfDamage()
  root.render(<App />)
}
