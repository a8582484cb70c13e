import type { Locator } from 'playwright-core'
import type { App } from './app'

/** Taps one thing after the other, such as "Generic > SC/APC". */
async function tap(app: App, path: string): Promise<void> {
  for (const name of path.split(' > ')) {
    // The list that leads to an editor has one, too.
    if (name === 'Back') await app.byTestId('EditScreen').filter({ visible: true }).waitFor()
    const one = { name, exact: true }
    await app.page.getByRole('button', one).or(app.page.getByRole('radio', one)).click()
  }
}

/** What a job tests, and against what; each row opens the editor of what it shows. */
export class JobDetails {
  constructor(readonly app: App) {}

  /** All that each row says. */
  async read(): Promise<string[]> {
    const texts = await this.app.byTestId('JobDetails').getByRole('button').allInnerTexts()
    return texts.map(text => text.replace(/\s+/g, ' '))
  }

  /** Opens the editor of a row and taps through it. */
  async choose(row: string, path: string): Promise<void> {
    await this.app.byTestId(`Job${row}`).click()
    await tap(this.app, path)
  }

  async giveLabels(start: string, end: string): Promise<void> {
    await this.app.byTestId('JobLabels').click()
    await this.app.byTestId('start').fill(start)
    await this.app.byTestId('end').fill(end)
    await tap(this.app, 'Save')
  }

  /** Answers with what the first pair of the cable at the tester measures. */
  async openLengthConstants(): Promise<Locator> {
    await this.app.byTestId('JobLengthConstants').click()
    return this.app.byTestId('length-pair_1_2')
  }

  /** For an MPO job: all positions of the adapter are in use. */
  async chooseAdapter(positions: number, polarity: string): Promise<void> {
    await this.app.byTestId('JobAdapter').click()
    await this.app.byTestId('AdapterSize').click()
    await this.app.page.getByRole('option', { name: String(positions), exact: true }).click()
    await tap(this.app, `${polarity} > Save`)
  }

  async openLimits(): Promise<Limits> {
    await this.app.byTestId('JobLimit').click()
    return new Limits(this.app)
  }
}

/** The editors of a job's limit. */
export class Limits {
  readonly name
  readonly alert
  constructor(readonly app: App) {
    this.name = app.byTestId('LimitRow').filter({ visible: true })
    this.alert = app.byTestId('PopupModal')
  }

  field(name: string) {
    return this.app.page.getByRole('textbox', { name, exact: true })
  }

  /** Another limit: its kind first, then what each further list has. */
  async choose(path: string): Promise<void> {
    await this.name.click()
    await tap(this.app, path)
  }

  /** Judges nothing at a wavelength. */
  async clear(wavelength: string): Promise<void> {
    await this.field(wavelength).click()
    await tap(this.app, `${wavelength}: -`)
  }

  async save(): Promise<void> {
    await this.app.byTestId('SaveButton').click()
  }

  /** Saves as well, where there is no button for that. */
  async leave(): Promise<void> {
    await tap(this.app, 'Back')
  }
}
