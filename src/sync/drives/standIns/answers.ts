/** What a drive answers, or refuses, as its own reason to throw: the first that is wrong counts. */
export class Refused extends Error {
  constructor(readonly answer: Response) {
    super(`${answer.status}`)
  }
}

export const json = (content: unknown, status = 200, headers?: HeadersInit): Response =>
  Response.json(content, { status, headers })

/** Pages of three, whatever is asked, and an empty one after the first. A token belongs to its search. */
export class Pages {
  private readonly starts = new Map<string, [search: string, start: number, isEmpty: boolean]>()

  /** Undefined for a token that belongs to no such search. */
  read<T>(all: readonly T[], search: string, token: string | null) {
    const [knownSearch, start, isEmpty] = token
      ? (this.starts.get(token) ?? [undefined, 0, false])
      : [search, 0, false]
    if (knownSearch !== search) return undefined
    const end = isEmpty ? start : start + 3
    if (end >= all.length) return { page: all.slice(start), next: undefined }
    const next = `page-${this.starts.size}`
    this.starts.set(next, [search, end, start === 0 && !isEmpty])
    return { page: all.slice(start, end), next }
  }
}
