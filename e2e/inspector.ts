import { Role } from '../src/core/constants'
import { routes } from '../src/shell/routes'
import type { RouteName, Routes } from '../src/ui/navigation'
import type { App } from './app'
import { findFaults } from './faults'
import { openRoutes } from './testScreens'

export interface Size {
  width: number
  height: number
}

export const sizes: readonly Size[] = [
  { width: 360, height: 720 },
  { width: 392, height: 784 },
  // The phone lies sideways.
  { width: 740, height: 360 },
]

/** What a screen has to be told. */
const parameters: { [Name in RouteName]?: Routes[Name] } = {
  ProfileListScreen: { itemName: 'Local Default' },
  ReportOptions: { projectNames: ['Local Default'] },
  UserManagementScreen: { name: 'Ann', email: 'ann@marvex.example' },
  ProjectManagementScreen: { projectname: 'Local Default' },
  SelectProjectForPermissionScreen: {
    projectName: 'Local Default',
    userListWithNoAccess: [{ name: 'Ann', email: 'ann@marvex.example', role: Role.VIEWER }],
  },
  // No real one is asked for its video.
  FiberInspection: { project: 'Local Default', job: 'Loopback', label: 'A-0001', demoMode: true },
  CameraCaptureScreen: { returnScreen: 'Home_AutoTest' },
  SelectCablesType: { item: 'Generic MMF' },
  ConnectorsList: { item: 'Generic' },
  CertificationListType: { item: 'TIA' },
  CertificationSelect: { standard: 'TIA', category: 'TIA-568.3-E' },
  AppCertiLimitList: { item: 'IEEE 802.3' },
  AppNetworkCertification: {
    application: { LimitName: '10GBASE-SR', FiberGrade: 'OM4', ShortWL: 2.9, LongWL: '-' },
  },
}

/** Leads on at once. What it shows is also seen on the screen that asks for permissions. */
const passing: RouteName[] = ['SplashScreen']

/** Waits until the screen has drawn what it loads. A live one never stands still. */
export const untilStill = ({ page }: App): Promise<void> =>
  page.evaluate(async () => {
    const frame = () => new Promise(requestAnimationFrame)
    const start = performance.now()
    let changed = start
    const observer = new MutationObserver(() => {
      changed = performance.now()
    })
    observer.observe(document.body, { subtree: true, childList: true, attributes: true })
    // biome-ignore lint/performance/useDomNodeTextContent: covered screens don't count
    const isEmpty = () => !document.body.innerText.trim()
    do await frame()
    while (performance.now() < start + 1000 && (performance.now() < changed + 80 || isEmpty()))
    observer.disconnect()
  })

/** Looks at screens as a user sees them, at several sizes. */
export class Inspector {
  readonly faults: string[] = []
  private hasClock = false

  constructor(
    readonly app: App,
    private readonly sizesSeen = sizes,
    /** Where pictures of the screens go, in the folder of screenshots. */
    private readonly pictures?: string,
  ) {}

  /** From here on nobody waits for the app's timers. */
  async takeClock(): Promise<void> {
    await this.app.page.clock.install()
    this.hasClock = true
  }

  /**
   * Texts that were made to fit and maps of cables hear of a new width just before the next frame, and are
   * drawn anew when there is time.
   */
  private async untilFitted(): Promise<void> {
    const { page } = this.app
    await page.evaluate(
      () => new Promise(resolve => new ResizeObserver(resolve).observe(document.body)),
    )
    if (this.hasClock) await page.clock.runFor(100)
    else
      await page.evaluate(
        () => new Promise(resolve => requestIdleCallback(resolve, { timeout: 100 })),
      )
  }

  /** `place` begins with the name of the screen. */
  async look(place: string): Promise<void> {
    await untilStill(this.app)
    for (const size of this.sizesSeen) {
      await this.app.page.setViewportSize(size)
      await this.untilFitted()
      if (this.pictures) await this.app.screenshot(`${this.pictures}/${place}, ${size.width}`)
      const found = await findFaults(this.app)
      this.faults.push(...found.map(fault => `${place}, ${size.width} px wide: ${fault}`))
    }
  }

  /** At each view of the result that is open. */
  async lookAtResult(place: string): Promise<void> {
    for (const tab of await this.app.page.getByRole('tab').filter({ visible: true }).all()) {
      await tab.click()
      await this.look(`${place}, ${await tab.innerText()}`)
    }
  }

  async lookAround(state: string): Promise<void> {
    for (const name of Object.keys(routes) as RouteName[]) {
      if (passing.includes(name)) continue
      await openRoutes(this.app, { name, params: parameters[name] })
      await this.look(`${name} ${state}`)
    }
    await openRoutes(this.app, { name: 'NewHomeScreen' })
  }
}
