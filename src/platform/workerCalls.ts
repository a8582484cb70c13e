type Call<F> = F extends (...values: infer A) => infer R ? { values: A; result: Awaited<R> } : never

/** Calls a function of the worker. Arguments and results are copied on their way. */
export type Ask<P> = <K extends keyof P>(
  name: K,
  ...values: Call<P[K]>['values']
) => Promise<Call<P[K]>['result']>

interface Request {
  id: number
  part: string
  name: string
  values: unknown[]
}

interface Answer {
  id: number
  result?: unknown
  error?: string
  /** The worker is of no more use. */
  isBroken?: boolean
}

/** The page's side of a worker, whose functions are in named parts. One that has failed gives way to another at the next call. */
export class WorkerCalls<P> {
  private worker: Worker | undefined
  private lastId = 0
  private readonly waiting = new Map<
    number,
    { resolve(result: never): void; reject(error: Error): void }
  >()

  constructor(private readonly create: () => Worker) {}

  /** Lets the worker load before anybody needs it. */
  start(): Worker {
    if (this.worker) return this.worker
    const worker = this.create()
    worker.addEventListener('message', ({ data }: MessageEvent<Answer>) => {
      const caller = this.waiting.get(data.id)
      this.waiting.delete(data.id)
      const error = data.error === undefined ? undefined : new Error(data.error)
      if (error) caller?.reject(error)
      else caller?.resolve(data.result as never)
      if (data.isBroken) this.discard(worker, error!)
    })
    worker.addEventListener('error', ({ message }) =>
      this.discard(worker, new Error(message || 'A part of the app cannot be loaded.')),
    )
    this.worker = worker
    return worker
  }

  to<K extends keyof P & string>(part: K): Ask<P[K]> {
    return (name, ...values) => {
      const worker = this.start()
      const request: Request = { id: ++this.lastId, part, name: String(name), values }
      return new Promise((resolve, reject) => {
        worker.postMessage(request)
        this.waiting.set(request.id, { resolve, reject })
      })
    }
  }

  /** Nobody knows what a failed worker has done of what it was asked. */
  private discard(failed: Worker, error: Error): void {
    if (this.worker !== failed) return
    failed.terminate()
    this.worker = undefined
    for (const { reject } of this.waiting.values()) reject(error)
    this.waiting.clear()
  }
}

/**
 * The worker's side. Each part is made by its first call; when that fails, the worker is given up.
 * Calls that need no time are answered in their order.
 */
export function answerCalls<P>(
  parts: { [K in keyof P]: () => Promise<P[K]> },
  port: { postMessage(answer: unknown): void } & Pick<EventTarget, 'addEventListener'> = self,
): void {
  port.addEventListener('message', async event => {
    const { data } = event as MessageEvent<Request>
    // The page may also have sent what the worker needs to start.
    if (data.part === undefined) return
    const answer: Answer = { id: data.id }
    let part: Record<string, (...values: unknown[]) => unknown> | undefined
    try {
      part = (await parts[data.part as keyof P]()) as typeof part
      answer.result = await part![data.name]!(...data.values)
    } catch (error) {
      answer.error = error instanceof Error ? error.message : String(error)
      // SQLite's own memory is in disorder after such an error.
      answer.isBroken = !part || error instanceof WebAssembly.RuntimeError
    }
    port.postMessage(answer)
  })
}
