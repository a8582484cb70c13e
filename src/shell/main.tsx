import { createRoot } from 'react-dom/client'
import { StartProblem, startPlatform } from '../platform/startPlatform'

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
try {
  await startPlatform()
  const { default: App } = await import('./App')
  root.render(<App />)
} catch (error) {
  const text = explain(error)
  // The page may be missing too, such as without a network.
  const page = await import('./StartProblemPage').catch(() => null)
  root.render(page ? <page.StartProblemPage text={text} /> : <p role="alert">{text}</p>)
}
