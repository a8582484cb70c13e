import { readFile } from 'node:fs/promises'
import { expect, inject } from 'vitest'
import { App, type OpenOptions, openApp } from './app'
import { JobDetails } from './jobScreens'
import type { MortalBrowser } from './kills'

/** What a new user sees first, once the guided tour is over. */
export async function openHome(options?: OpenOptions): Promise<Home> {
  const app = await openApp(options)
  await app.byTestId('TourEnd').click()
  return new Home(app)
}

/** The home screen of a user who opens the app in a browser of his own, with or without data in it. */
export async function openHomeIn({ page, context }: MortalBrowser): Promise<Home> {
  const app = new App(page, context)
  await page.goto(inject('address'))
  const home = new Home(app)
  const tour = app.byTestId('TourEnd')
  await tour.or(home.tester).first().waitFor()
  if (await tour.isVisible()) await tour.click()
  return home
}

/** The answer to a question or a notice. */
export const pressOk = (app: App) => app.byTestId('errOkBtn').click()

export class Home {
  readonly tester
  readonly project
  readonly job
  constructor(readonly app: App) {
    this.tester = app.byTestId('ConnectClick')
    this.project = app.byTestId('ProjectCard')
    this.job = app.byTestId('JobCard')
  }

  async openSettings(): Promise<Settings> {
    await this.app.byTestId('SettingsBtn').click()
    return new Settings(this.app)
  }

  async openTesters(): Promise<Testers> {
    await this.tester.click()
    return new Testers(this.app)
  }

  async openResults(): Promise<Results> {
    await this.app.byTestId('TestDataCard').click()
    return new Results(this.app)
  }

  async openProjects(): Promise<Projects> {
    await this.project.click()
    return new Projects(this.app)
  }

  /** Until it has come from the cloud. */
  async awaitProject(name: string): Promise<void> {
    const isThere = async () => {
      const list = await this.openProjects()
      await list.rows.first().waitFor()
      const names = await list.rows.allTextContents()
      await list.goHome()
      return names.some(found => found.includes(name))
    }
    await expect.poll(isThere, { timeout: 60_000 }).toBe(true)
  }

  /** Those of the current project. */
  async openJobs(): Promise<Jobs> {
    await this.job.click()
    return new Jobs(this.app)
  }
}

/** A list with a menu of what can be done with its rows. */
class ActionList {
  readonly rows
  readonly alert
  constructor(
    readonly app: App,
    row: string,
  ) {
    this.rows = app.byTestId(row)
    this.alert = app.byTestId('popupErrMsg')
  }

  async search(text: string): Promise<void> {
    await this.app.byTestId('SearchBarInput').filter({ visible: true }).fill(text)
  }

  protected async tap(name: string): Promise<void> {
    await this.rows.getByText(name, { exact: true }).click()
  }

  async choose(action: string): Promise<void> {
    await this.app.byTestId('MenuBtn').filter({ visible: true }).click()
    await this.app.page.getByRole('menuitem', { name: action }).click()
  }

  /** Selects rows and gives them to an action, which then asks about them. */
  async start(action: string, ...names: string[]): Promise<void> {
    await this.choose(action)
    for (const name of names) await this.tap(name)
    await this.app.page.getByRole('button', { name: action, exact: true }).click()
  }

  /** Copies or renames; the question stays when the name is refused. */
  async give(action: 'Copy' | 'Rename', name: string, newName: string): Promise<void> {
    await this.start(action, name)
    await this.answer(newName)
  }

  async answer(name: string): Promise<void> {
    await this.app.byTestId('generalModalTextInput1').fill(name)
    await this.app.byTestId('generalOkBtn').click()
  }

  async goBack(): Promise<void> {
    await this.app.page.getByRole('button', { name: 'Back' }).click()
  }

  async goHome(): Promise<void> {
    await this.app.page.getByRole('button', { name: 'Home' }).click()
  }
}

/** The list of projects. */
export class Projects extends ActionList {
  constructor(app: App) {
    super(app, 'NavigatetoSelectedProject')
  }

  async open(name: string): Promise<Jobs> {
    await this.tap(name)
    return new Jobs(this.app)
  }

  /** It has no job yet, and asks for one at once. */
  async add(name: string): Promise<Jobs> {
    await this.choose('Add Project')
    // Managers are led to its members otherwise.
    const box = this.app.byTestId('generalModalCheckBox')
    if (await box.isVisible()) await box.click()
    await this.answer(name)
    return new Jobs(this.app)
  }

  async archive(name: string): Promise<void> {
    await this.start('Archive', name)
    await this.app.byTestId('ArchiveProject').click()
  }

  async unarchive(name: string): Promise<void> {
    await this.start('Archive')
    await this.app.byTestId('ViewArchive').click()
    await this.app.byTestId('archivedProject').getByText(name, { exact: true }).click()
    await this.app.byTestId('UnarchiveBtn').click()
    await this.rows.getByText(name, { exact: true }).waitFor()
  }
}

/** The list of a project's jobs. */
export class Jobs extends ActionList {
  /** The job that gets the tests. */
  readonly current
  constructor(app: App) {
    super(app, 'JobRow')
    this.current = app.page.locator('[data-testid=JobRow][aria-current]')
  }

  /** Makes the job the current one, and shows its details. */
  async open(name: string): Promise<JobDetails> {
    await this.tap(name)
    await this.app.byTestId('JobDetails').waitFor()
    return new JobDetails(this.app)
  }

  /** Answers the question for a new job; its details open. */
  async name(name: string, type: string): Promise<void> {
    await this.app.page.getByRole('radio', { name: type, exact: true }).click()
    await this.answer(name)
    await this.app.byTestId('JobDetails').waitFor()
  }
}

/** The list of a job's results. Only those that are seen are there, and can be tapped. */
export class Results extends ActionList {
  constructor(app: App) {
    super(app, 'ResultRow')
  }

  /** Of all that pass the filter. */
  async count(): Promise<number> {
    const row = this.app.byTestId('resultList').locator('li').first()
    return Number(await row.getAttribute('aria-setsize'))
  }

  async sortBy(order: 'Label' | 'Date' | 'Pass/Fail'): Promise<void> {
    await this.app.byTestId('RowOrder').click()
    await this.app.page.getByRole('option', { name: order, exact: true }).click()
  }

  /** Switches a filter on or off. */
  async filter(verdict: 'Pass' | 'Fail'): Promise<void> {
    await this.app.byTestId('RowFilter').getByText(verdict, { exact: true }).click()
  }

  async open(label: string): Promise<void> {
    await this.tap(label)
  }

  /** Scrolls down to it, as only rows in sight are there. */
  protected override async tap(label: string): Promise<void> {
    const row = this.rows.getByText(label, { exact: true })
    await this.app.byTestId('resultList').hover()
    const look = async () => {
      const isThere = (await row.count()) > 0
      if (!isThere) await this.app.page.mouse.wheel(0, 400)
      return isThere
    }
    await expect.poll(look).toBe(true)
    await row.click()
  }

  override async answer(text: string): Promise<void> {
    await this.app.byTestId('renameTxt').fill(text)
    await this.app.byTestId('renameOKBtn').click()
  }

  /** The figures of some tabs of the statistics, which are closed again. */
  async readStatistics(...tabs: ('brief' | 'passFail' | 'length')[]): Promise<string[]> {
    await this.choose('Statistics')
    const chart = this.app.byTestId('StatisticsView').getByRole('img')
    const figures: string[] = []
    for (const tab of tabs) {
      await this.app.byTestId(`ResultTab-${tab}`).click()
      figures.push((await chart.getAttribute('aria-label')) ?? '')
    }
    await this.app.byTestId('CloseStatistics').click()
    return figures
  }
}

/** The editor of a job's labels. */
export class LabelScheme {
  readonly count
  constructor(readonly app: App) {
    this.count = app.byTestId('LabelCount')
  }

  async import(name: string, text: string): Promise<void> {
    await this.app.byTestId('Import Label List').click()
    await this.app.byTestId('SelectLabelFile').click()
    const chooser = this.app.page.waitForEvent('filechooser')
    await pressOk(this.app)
    const buffer = Buffer.from(text)
    await (await chooser).setFiles({ name, mimeType: 'text/csv', buffer })
    await this.count.waitFor()
  }

  async save(): Promise<void> {
    await this.app.byTestId('SaveButton').click()
    await this.app.byTestId('JobDetails').waitFor()
  }
}

export class AppStorage {
  constructor(readonly app: App) {}

  /** Answers the path of the file that the user gets. */
  async saveBackup(): Promise<{ name: string; path: string }> {
    const downloading = this.app.page.waitForEvent('download')
    await this.app.byTestId('StorageBackup').click()
    const download = await downloading
    await pressOk(this.app)
    return { name: download.suggestedFilename(), path: await download.path() }
  }

  async restore(path: string): Promise<void> {
    const choosing = this.app.page.waitForEvent('filechooser')
    await this.app.byTestId('StorageRestore').click()
    await (await choosing).setFiles(path)
    await pressOk(this.app)
  }
}

export class Settings {
  readonly demoMode
  readonly sound
  readonly logo
  constructor(readonly app: App) {
    this.logo = app.byTestId('EditCompanyLogo').locator('img').first()
    this.demoMode = app.byTestId('DemoModeSwitch')
    this.sound = app.byTestId('SoundSwitch')
  }

  /** Offers a file as the head of the reports. */
  async chooseLogo(name: string, mimeType: string, text: string): Promise<void> {
    await this.app.page.getByText('Company Logo', { exact: true }).click()
    const chooser = this.app.page.waitForEvent('filechooser')
    await this.app.page.getByRole('button', { name: 'Choose from Gallery' }).click()
    await (await chooser).setFiles({ name, mimeType, buffer: Buffer.from(text) })
  }

  async takeLogoPhoto(): Promise<void> {
    await this.app.page.getByText('Company Logo', { exact: true }).click()
    await this.app.page.getByRole('button', { name: 'Capture Photo' }).click()
  }

  async choose(setting: 'AutoSave' | 'Units', value: string): Promise<void> {
    await this.app.byTestId(`${setting}Choice`).click()
    await this.app.page.getByRole('option', { name: value, exact: true }).click()
  }

  async openMasterData(): Promise<MasterData> {
    await this.app.byTestId('MasterDataNavigationBtn').click()
    return new MasterData(this.app)
  }

  /** `name` as the picker has it in each language, or its beginning. */
  async chooseLanguage(name: string): Promise<void> {
    await this.app.byTestId('Language').click()
    await this.app.page.getByRole('option', { name }).click()
    await this.app.byTestId('wheelPickerSaveBtn').click()
  }

  async openRecycleBin(): Promise<RecycleBin> {
    await this.app.byTestId('RecycleBinNavigationBtn').click()
    return new RecycleBin(this.app)
  }

  /** The app begins anew a moment later. */
  async resetApp(): Promise<void> {
    await this.app.byTestId('ResetApp').click()
    await pressOk(this.app)
  }

  async openStorage(): Promise<AppStorage> {
    await this.app.byTestId('AppStorageNavigationBtn').click()
    return new AppStorage(this.app)
  }

  async close(): Promise<void> {
    await this.app.page.getByRole('button', { name: 'Back' }).click()
  }
}

/** Adds cables, connectors and limits to those that jobs can choose. */
export class MasterData {
  readonly imported
  readonly alert
  constructor(readonly app: App) {
    this.imported = app.byTestId('ImportedRows')
    this.alert = app.byTestId('PopupModal')
  }

  async import(kind: string, name: string, text: string): Promise<void> {
    await this.app.byTestId('MasterDataKind').click()
    await this.app.page.getByRole('option', { name: kind, exact: true }).click()
    const chooser = this.app.page.waitForEvent('filechooser')
    await this.app.byTestId('ImportMasterData').click()
    // As a phone with a spreadsheet app reports it.
    const mimeType = 'application/vnd.ms-excel'
    await (await chooser).setFiles({ name, mimeType, buffer: Buffer.from(text) })
  }

  /** Answers with what the user gets. */
  async downloadTemplate(): Promise<{ name: string; text: string }> {
    const download = this.app.page.waitForEvent('download')
    await this.app.byTestId('DownloadTemplate').click()
    const file = await download
    return { name: file.suggestedFilename(), text: await readFile(await file.path(), 'utf8') }
  }

  async goBack(): Promise<void> {
    await this.app.page.getByRole('button', { name: 'Back' }).click()
  }
}

/** Projects, the jobs of one, or the results of one of those. */
export class RecycleBin {
  readonly level
  private readonly rows
  constructor(readonly app: App) {
    this.level = app.byTestId('itemsTitle')
    this.rows = app.byTestId('recycleBinScreenContentList').getByRole('listitem')
  }

  async open(name: string): Promise<void> {
    await this.rows.getByText(name, { exact: true }).click()
  }

  async restore(name: string): Promise<void> {
    const row = this.rows.filter({ hasText: name })
    await row.getByRole('checkbox').click()
    await this.app.byTestId('recycleBinScreenrestoreEnable').click()
    await pressOk(this.app)
    await row.waitFor({ state: 'detached' })
  }
}

/** The list of testers that can be connected. */
export class Testers {
  readonly screen
  constructor(readonly app: App) {
    this.screen = app.byTestId('BleScanScreen')
  }

  async connect(name: string): Promise<void> {
    await this.app.byTestId('TesterRow').filter({ hasText: name }).click()
  }

  async scan(): Promise<void> {
    await this.app.byTestId('ScanTesters').click()
  }

  /** The app tells that it has gone over to a job for the new tester. */
  async acceptJob(name: string): Promise<void> {
    await this.app.byTestId('PopupModal').filter({ hasText: name }).waitFor()
    await pressOk(this.app)
  }

  async disconnect(): Promise<void> {
    await this.app.byTestId('DisconnectTester').click()
    await pressOk(this.app)
    await this.screen.getByText('No Tester Connected').waitFor()
  }

  async goBack(): Promise<void> {
    await this.app.page.getByRole('button', { name: 'Back' }).click()
  }
}

/** Without testers at hand the app simulates them. */
export async function simulateTesters(home: Home): Promise<void> {
  const settings = await home.openSettings()
  await settings.demoMode.click()
  await settings.close()
}
