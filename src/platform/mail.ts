import type { Links } from './links'

export interface Letter {
  to: string
  subject: string
  body: string
}

export interface Mail {
  /** Opens the letter in the user's mail app; false when there is none. */
  compose(letter: Letter): Promise<boolean>
}

const toLink = ({ to, subject, body }: Letter): string =>
  `mailto:${to}?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(body)}`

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

/**
 * A link opens the mail app from a browser and from the Android shell alike. Neither tells when there
 * is none, but one that opens comes to the front.
 */
export const createLinkMail = (links: Links): Mail => ({
  async compose(letter) {
    const isOpened = watchFocus()
    await links.open(toLink(letter))
    return isOpened
  },
})
