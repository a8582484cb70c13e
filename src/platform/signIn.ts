import { App } from '@capacitor/app'
import { Browser } from '@capacitor/browser'
import { untilAborted } from './untilAborted'

export interface SignIn {
  /** Where a provider has to send the user back to. It must know the address beforehand. */
  returnAddress: string
  /**
   * Shows a provider's page until the user comes back from it, and answers with the whole address that he
   * comes back to. The `state` in both addresses tells whose answer it is. Browsers open a page only right
   * after a tap. Nobody hears of a user who closes it, so the app has to offer a way to cancel.
   */
  open(page: string, cancelled: AbortSignal): Promise<string>
}

/** What tells one sign-in from another. Providers put their answer into either part of the address. */
function stateOf(address: string): string | null {
  const { search, hash } = new URL(address)
  return new URLSearchParams(`${search.slice(1)}&${hash.slice(1)}`).get('state')
}

/** The page of the return address tells its own address to the app's, and closes itself. */
export const createBrowserSignIn = (): SignIn => ({
  returnAddress: new URL('signedIn.html', document.baseURI).href,
  async open(page, cancelled) {
    const view = open(page, '', 'popup')
    if (!view) throw new Error('The browser has blocked the page of the sign-in')
    const channel = new BroadcastChannel('signedIn')
    const returned = new Promise<string>(resolve => {
      channel.onmessage = ({ data }) => {
        // The page of a cancelled sign-in may still be open.
        if (stateOf(data) === stateOf(page)) resolve(data)
      }
    })
    try {
      return await untilAborted(cancelled, returned)
    } finally {
      channel.close()
      view.close()
    }
  },
})

/**
 * The page opens in the system's browser, which knows the user already and which no provider refuses. The
 * phone hands the return address to this app alone: `AndroidManifest.xml` claims it.
 */
export const createPhoneSignIn = (packageId: string): SignIn => ({
  returnAddress: `msauth://${packageId}/auth`,
  async open(page, cancelled) {
    let hear = (_address: string): void => {}
    const returned = new Promise<string>(resolve => {
      hear = resolve
    })
    const listener = await App.addListener('appUrlOpen', ({ url }) => {
      if (stateOf(url) === stateOf(page)) hear(url)
    })
    try {
      cancelled.throwIfAborted()
      await Browser.open({ url: page })
      return await untilAborted(cancelled, returned)
    } finally {
      await listener.remove()
    }
  },
})
