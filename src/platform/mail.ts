import { EmailComposer } from 'capacitor-email-composer'
import type { Files } from './files'
import type { Links } from './links'
import { findOnPhone, saveToDownloads } from './share'

export interface Letter {
  to: string
  subject: string
  body: string
  /** A file of the documents folder. */
  attachment?: string
}

export interface Mail {
  /** Where it is false, an attachment is put among the user's downloads, who has to attach it himself. */
  attachesFiles: boolean
  /** Opens the letter in the user's mail app; false when there is none. */
  compose(letter: Letter): Promise<boolean>
}

const toLink = ({ to, subject, body }: Letter): string =>
  `mailto:${to}?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(body)}`

/** A link opens the mail app from a browser and from the Android shell alike. */
export function createLinkMail(links: Links, files: Pick<Files, 'readBytes'>): Mail {
  return {
    attachesFiles: false,
    async compose(letter) {
      if (letter.attachment) await saveToDownloads(files, letter.attachment)
      return links.open(toLink(letter)).then(
        () => true,
        error => {
          console.warn('The letter is not opened', error)
          return false
        },
      )
    },
  }
}

/** Links carry no files: a letter with one needs the phone's own way. */
export function createCapacitorMail(plainMail: Mail): Mail {
  return {
    attachesFiles: true,
    async compose(letter) {
      const { to, subject, body, attachment } = letter
      if (!attachment) return plainMail.compose(letter)
      const path = decodeURIComponent(new URL(await findOnPhone(attachment)).pathname)
      const attachments = [{ type: 'absolute' as const, path }]
      try {
        await EmailComposer.open({ to: [to], subject, body, attachments })
        return true
      } catch (error) {
        console.warn('The letter is not opened', error)
        return false
      }
    },
  }
}
