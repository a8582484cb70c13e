import type { CloudFailure } from '../drives/cloudStore'
import type { Wire } from './memoryCloud'
import type { SimulatedPhone } from './simulatedPhone'

interface Pending {
  /** Does what was asked for, and hands over the answer if it is wanted. */
  carry: (isHeard: boolean) => void
  fail: (kind?: CloudFailure) => void
}

/** A phone on its way: its requests wait until the story lets them through. */
export class Traveller {
  readonly pending: Pending[] = []
  isOnline = true
  private sync!: () => Promise<boolean>
  private generation = 0
  outcome?: boolean | Error
  isRunning = false

  constructor(
    readonly phone: SimulatedPhone,
    readonly clock: number,
    private readonly tell: (problem: string) => void,
  ) {
    this.restart()
  }

  /** The app ends, in the middle of whatever it does, and is opened again. */
  restart(): void {
    this.generation++
    const { generation } = this
    this.pending.length = 0
    this.isRunning = false
    const wire: Wire = request =>
      new Promise((resolve, reject) => {
        if (generation !== this.generation) return
        const offline = { kind: 'offline', message: 'no answer' }
        this.pending.push({
          carry: isHeard => {
            try {
              const answer = request()
              if (isHeard) resolve(answer)
              else reject(offline)
            } catch (error) {
              reject(isHeard ? error : offline)
            }
          },
          fail: (kind = 'offline') => reject({ ...offline, kind }),
        })
      })
    this.sync = this.phone.startSync(wire, this.tell)
  }

  begin(): void {
    if (this.isRunning) return
    this.isRunning = true
    this.outcome = undefined
    const { generation } = this
    const end = (outcome: boolean | Error) => {
      if (generation !== this.generation) return
      this.isRunning = false
      this.outcome = outcome
    }
    this.sync().then(end, end)
  }
}

/** Lets the phones go on. What takes longer goes on beside whatever happens next. */
export async function settle(turns = 1): Promise<void> {
  for (let turn = 0; turn < turns; turn++) await new Promise(resolve => setImmediate(resolve))
}
