import type { App } from './app'
import { pressOk } from './screens'

/** The file that lets a member into the organisation's folder. */
export interface Key {
  name: string
  buffer: Buffer
}

/** Who is signed in, from whatever screen shows it. */
export class Account {
  readonly organisation
  constructor(readonly app: App) {
    this.organisation = app.byTestId('OrganisationName').filter({ visible: true })
  }

  async choose(action: 'LoginBtn' | 'ManageProfileBtn' | 'LogoutBtn'): Promise<void> {
    await this.app.byTestId('AccountMenu').filter({ visible: true }).click()
    await this.app.byTestId(action).click()
  }

  async answer(text: string): Promise<void> {
    await this.app.byTestId('generalModalTextInput1').fill(text)
    await this.app.byTestId('generalOkBtn').click()
  }

  /** On the login screen, as far as the page of the drive's provider and back. */
  async openDrive(answer: 'Allow' | 'Decline' = 'Allow'): Promise<void> {
    await this.app.byTestId('ownerLogin').click()
    const opening = this.app.context.waitForEvent('page')
    await pressOk(this.app)
    await (await opening).getByText(answer).click()
  }

  /** On the login screen, of somebody who works for an organisation. He hears what he still needs. */
  async enterAddress(email: string): Promise<void> {
    await this.app.byTestId('UserLogin').click()
    await this.answer(email)
    await pressOk(this.app)
  }

  async loadKey(key: Key): Promise<void> {
    const choosing = this.app.page.waitForEvent('filechooser')
    await this.app.byTestId('loadOrganizationKey').click()
    await (await choosing).setFiles({ ...key, mimeType: 'application/json' })
  }

  async goHome(): Promise<void> {
    await this.app.byTestId('ProjectHomeBtn').filter({ visible: true }).click()
  }
}
