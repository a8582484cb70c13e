export interface Links {
  /**
   * Opens a web page, or a "mailto:" or "tel:" link, in the app that the user has for it. Rejects when
   * there is none.
   */
  open(url: string): Promise<void>
}

const OPENING_MS = 2000

/** True as soon as another app comes to the front, false when none does. */
function watchFocus(): Promise<boolean> {
  return new Promise(resolve => {
    const end = (isLost: boolean) => {
      clearTimeout(timer)
      window.removeEventListener('blur', lose)
      document.removeEventListener('visibilitychange', lose)
      resolve(isLost)
    }
    const lose = () => end(true)
    const timer = setTimeout(() => end(false), OPENING_MS)
    window.addEventListener('blur', lose)
    document.addEventListener('visibilitychange', lose)
  })
}

const openPage = (url: string): void => void open(url, '_blank', 'noopener')

/**
 * Leaves the page where it is. Neither a browser nor the Android shell tells when there is no app for the
 * link, but one that opens comes to the front.
 */
async function openApp(url: string): Promise<void> {
  const isOpened = watchFocus()
  location.assign(url)
  if (!(await isOpened)) throw new Error('No app has opened the link')
}

const openers: Record<string, (url: string) => void | Promise<void>> = {
  'https:': openPage,
  'http:': openPage,
  'mailto:': openApp,
  'tel:': openApp,
}

export function createLinks(): Links {
  return {
    async open(url) {
      const opener = openers[new URL(url, document.baseURI).protocol]
      if (!opener) throw new Error(`Links like '${url}' are not opened`)
      await opener(url)
    },
  }
}
