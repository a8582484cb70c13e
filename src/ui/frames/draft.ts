import { LogCategory } from '../../core/constants'
import { LiveValue } from '../../core/liveValue'
import { logError, logInfo } from '../../core/log'

/** What is wrong with a draft. */
export interface Fault<T> {
  /** Where it is shown. */
  field?: keyof T
  text: string
  /** Has a popup of this title say it too. */
  title?: string
  log?: string
}

interface DraftState<T> {
  values: Readonly<T>
  /** The latest first. */
  faults: readonly Fault<T>[]
  /** What the user has yet to be told: that an entry is not taken over, or the values are not saved. */
  news?: 'notTaken' | 'refused' | 'notSaved'
  isSaving: boolean
}

interface Entry<T> {
  /** What is taken over; a field that is named here has no fault any more. */
  values: Partial<T>
  faults?: readonly Fault<T>[]
}

/** A copy of what a record lets the user change. The record itself changes by `save` alone. */
export class Draft<T extends object> {
  readonly state: LiveValue<DraftState<T>>

  constructor(
    private readonly original: Readonly<T>,
    /** Everything that keeps the values from being saved. */
    private readonly check: (values: Readonly<T>) => readonly Fault<T>[],
    private readonly write: (values: Readonly<T>) => Promise<unknown>,
    /** What becomes of an entry, where not all are taken as they come. */
    private readonly enter: (entry: Partial<T>, values: Readonly<T>) => Entry<T> = values => ({
      values,
    }),
  ) {
    this.state = new LiveValue<DraftState<T>>({ values: original, faults: [], isSaving: false })
  }

  isChanged(): boolean {
    const { values } = this.state.read()
    return (Object.keys(values) as (keyof T)[]).some(
      field => textOf(values[field]) !== textOf(this.original[field]),
    )
  }

  change(entry: Partial<T>): void {
    const { values, faults } = this.state.read()
    const { values: taken, faults: found = [] } = this.enter(entry, values)
    const remaining = faults.filter(
      ({ field }) =>
        field !== undefined && !(field in taken) && !found.some(fault => fault.field === field),
    )
    this.state.change({
      values: { ...values, ...taken },
      faults: [...found, ...remaining],
      news: found.length > 0 ? 'notTaken' : undefined,
    })
  }

  /** False when the values are not saved, for reasons that the state then tells. */
  save(): Promise<boolean> {
    return this.finish(true)
  }

  /** As `save`, but writes nothing when nothing has changed. */
  saveChanges(): Promise<boolean> {
    return this.finish(this.isChanged())
  }

  /** The user has been told. */
  settle(): void {
    this.state.change({ news: undefined })
  }

  /** False when something is wrong with the values, which the state then tells. */
  examine(): boolean {
    const faults = this.check(this.state.read().values)
    if (faults[0]?.log) logInfo(faults[0].log)
    this.state.change({ faults, news: faults.length > 0 ? 'refused' : undefined })
    return faults.length === 0
  }

  private async finish(isWritten: boolean): Promise<boolean> {
    const { values, isSaving } = this.state.read()
    if (isSaving || !this.examine()) return false
    if (!isWritten) return true
    this.state.change({ isSaving: true })
    try {
      await this.write(values)
      return true
    } catch (error) {
      logError('The changes are not saved', LogCategory.DATABASE, error)
      this.state.change({ news: 'notSaved' })
      return false
    } finally {
      this.state.change({ isSaving: false })
    }
  }
}

/** A typed "3" is the number 3. */
const textOf = (value: unknown): string =>
  value !== null && typeof value === 'object' ? JSON.stringify(value) : String(value ?? '')
