import { createRoot } from 'react-dom/client'
import { StartProblem, startPlatform } from '../platform/startPlatform'

const explanations = {
  alreadyOpen:
    'Marvex is open in another tab or window. Go on there, or close it and reload this page.',
  insecure: 'Marvex needs a secure address: one that begins with "https" or "localhost".',
}

/** Drawn without the app's own widgets and texts, which need a running platform. */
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
  root.render(
    <p role="alert" style={{ maxWidth: '24em', margin: '20vh auto', font: '1rem sans-serif' }}>
      {explain(error)}
    </p>,
  )
}
