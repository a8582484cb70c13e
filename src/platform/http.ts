import { CapacitorHttp } from '@capacitor/core'
import { untilAborted } from './untilAborted'

/**
 * Asks a server, never a cache. A refusal is an answer, too; without any it rejects. The `signal` among
 * the options ends it, also while the content is still coming: so callers cancel it and limit its time.
 */
export type SendRequest = (address: string, options?: RequestInit) => Promise<Response>

export interface Http {
  request: SendRequest
  /**
   * Asks for the tokens of a sign-in, which come as JSON. Some providers refuse them to an installed app
   * whose request looks like that of a web page.
   */
  requestToken: SendRequest
}

const request: SendRequest = (address, options) => fetch(address, { ...options, cache: 'no-store' })

export const createBrowserHttp = (): Http => ({ request, requestToken: request })

/** What the phone itself requests comes parsed, without the text as it was sent: enough for tokens only. */
export const createCapacitorHttp = (
  plugin: Pick<typeof CapacitorHttp, 'request'> = CapacitorHttp,
): Http => ({
  request,
  async requestToken(address, options) {
    const sent = new Request(address, options)
    const { status, data } = await untilAborted(
      options?.signal,
      plugin.request({
        url: address,
        method: sent.method,
        headers: Object.fromEntries(sent.headers),
        data: await sent.text(),
      }),
    )
    return Response.json(data, { status })
  },
})
