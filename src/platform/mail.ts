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

/** A link opens the mail app from a browser and from the Android shell alike. */
export const createLinkMail = (links: Links): Mail => ({
  async compose(letter) {
    await links.open(toLink(letter))
    return true
  },
})
