export interface Links {
  /** Opens a web page, or a "mailto:" or "tel:" link, in the app that the user has for it. */
  open(url: string): Promise<void>
}

const openers: Record<string, (url: string) => void> = {
  'https:': url => void open(url, '_blank', 'noopener'),
  'http:': url => void open(url, '_blank', 'noopener'),
  // These leave the page where it is.
  'mailto:': url => location.assign(url),
  'tel:': url => location.assign(url),
}

export function createLinks(): Links {
  return {
    async open(url) {
      const opener = openers[new URL(url, document.baseURI).protocol]
      if (!opener) throw new Error(`Links like '${url}' are not opened`)
      opener(url)
    },
  }
}
