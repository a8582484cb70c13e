import { createRoot } from 'react-dom/client'
import { platform } from '../platform/platform'
import { StartProblem, startPlatform } from '../platform/startPlatform'
import { DAMAGED_STORE } from '../platform/valueTable'

const explanations = {
  alreadyOpen: 'Marvex is open in another tab or window. Go on there, or close it and try again.',
  insecure: 'Marvex needs a secure address: one that begins with "https" or "localhost".',
}

function explain(error: unknown): string {
  if (error instanceof StartProblem) return explanations[error.kind]
  console.error('Marvex cannot start', error)
  return `Marvex cannot start: ${error instanceof Error ? error.message : error}`
}

const root = createRoot(document.getElementById('root')!)

/** Until the user has read it, it comes back at each start. */
async function tellOfDamage(): Promise<void> {
  const { StartProblemPage } = await import('./StartProblemPage')
  const text =
    'The projects and results on this device are damaged and cannot be opened. Marvex starts empty and keeps the damaged file. Ask support to recover it before you clear any browser data.'
  await new Promise<void>(resolve =>
    root.render(<StartProblemPage text={text} action="Continue" onPress={resolve} />),
  )
  await platform.keyValue.remove(DAMAGED_STORE)
}

try {
  await startPlatform()
  // An app that cannot read what it has saved would take its user for a new one.
  const [{ default: App }, damagedStore] = await Promise.all([
    import('./App'),
    platform.keyValue.get(DAMAGED_STORE),
  ])
  if (damagedStore) await tellOfDamage()
  root.render(<App />)
} catch (error) {
  const text = explain(error)
  // The page may be missing too, such as without a network.
  const page = await import('./StartProblemPage').catch(() => null)
  root.render(page ? <page.StartProblemPage text={text} /> : <p role="alert">{text}</p>)
}
