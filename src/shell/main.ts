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

// React is large, so the platform starts while it loads.
const loadingPages = import('./pages')
try {
  await startPlatform()
  const { showApp } = await loadingPages
  await showApp()
} catch (error) {
  const text = explain(error)
  // The page may be missing too, such as without a network.
  const pages = await loadingPages.catch(() => null)
  if (pages) pages.showProblem(text)
  else document.getElementById('root')!.textContent = text
}
