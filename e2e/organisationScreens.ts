/*
 * Acts on the screens for an organisation's people and projects on behalf of the end-to-end tests.
 * The two classes hold nothing but the app, so what is selected or open lives in its page alone,
 * and most methods expect the right list to be on screen already. Many of them end by waiting
 * until the page shows their effect, so that the next call can build on it. The function at the
 * end stands by itself: it opens its list anew for each action that it tries.
 */
import { readFile } from 'node:fs/promises'
import { expect } from 'vitest'
import type { Key } from './accountScreens'
import type { App } from './app'
import { pressOk } from './screens'
import { openRoutes } from './testScreens'

/** Who works for the organisation, as its owner and managers see it. */
export class Members {
  constructor(readonly app: App) {}

  async open(): Promise<void> {
    // Starts from the home screen, so it does not matter which screen was open before.
    await openRoutes(this.app, { name: 'NewHomeScreen' })
    await this.app.byTestId('ManageCloudUsersBtn').click()
  }

  async goHome(): Promise<void> {
    await this.app.byTestId('ProjectHomeBtn').filter({ visible: true }).click()
  }

  /** Selects somebody, or no longer. */
  async tap(email: string): Promise<void> {
    // Finds the row by a part of its text. If one address is contained in another, both rows match
    // and the click fails.
    await this.app.byTestId('userItem').filter({ hasText: email }).click()
  }

  async add(name: string, email: string, role?: 'Manager'): Promise<void> {
    await this.app.byTestId('AddUser').click()
    // It gets the focus a moment later, and the text that is meant for the other field with it.
    await this.app.page.locator('[data-testid=generalModalTextInput1]:focus').waitFor()
    // By now the focus has settled in the first field, so both texts end up where they belong.
    await this.app.byTestId('generalModalTextInput1').fill(name)
    await this.app.byTestId('generalModalTextInput2').fill(email)
    // The box is ticked for a manager only, and left alone for anybody else.
    if (role) await this.app.byTestId('generalModalCheckBox').click()
    await this.app.byTestId('generalOkBtn').click()
    await this.app.byTestId('userItem').filter({ hasText: email }).waitFor()
  }

  /** In answer to the question that follows a new member, once there are projects. */
  async chooseProjects(...names: string[]): Promise<void> {
    // Without names the question is declined, and no project screen opens.
    if (names.length === 0) return this.app.byTestId('errCancelBtn').click()
    await pressOk(this.app)
    await this.app.byTestId('AddProject').click()
    for (const name of names) {
      await this.app.byTestId('ProjectItem').filter({ hasText: name }).click()
    }
    // The same test id is used on the list of members, so only the visible button is meant.
    await this.app.byTestId('AddUser').filter({ visible: true }).click()
    // 'projectItem' is a row of the member's own projects, 'ProjectItem' one of the choices above.
    // Only the first name is awaited, as a sign that the choice has been taken over.
    await this.app.byTestId('projectItem').filter({ hasText: names[0] }).waitFor()
    await this.app.byTestId('BackBtnClick').filter({ visible: true }).click()
  }

  /** Until he has come from the cloud. */
  async awaitMember(email: string): Promise<void> {
    // Opens the list anew on each try. Counting does not wait, so a first row has to be there
    // before a missing member means anything.
    const isThere = async () => {
      await this.open()
      await this.app.byTestId('userItem').first().waitFor()
      return (await this.app.byTestId('userItem').filter({ hasText: email }).count()) > 0
    }
    await expect.poll(isThere, { timeout: 60_000 }).toBe(true)
  }

  async delete(email: string): Promise<void> {
    // A tap turns the selection over, so nobody may be selected beforehand.
    await this.tap(email)
    await this.app.byTestId('DeleteUser').click()
    await pressOk(this.app)
    await this.app.byTestId('userItem').filter({ hasText: email }).waitFor({ state: 'detached' })
  }

  /** An owner's has a code. */
  async shareKey(email: string, code?: string): Promise<Key> {
    await this.tap(email)
    await this.app.byTestId('ShareAccessKey').click()
    if (code) await this.app.byTestId('KeyCode').fill(code)
    // Listens before the click, so that a quick download is not missed.
    const downloading = this.app.page.waitForEvent('download')
    await this.app.byTestId('ShareKey').click()
    const file = await downloading
    // Takes the selection back, so that the list is left as it was found.
    await this.tap(email)
    return { name: file.suggestedFilename(), buffer: await readFile(await file.path()) }
  }
}

/** Who works on a project. */
export class ProjectMembers {
  /**
   * There is no method that opens the list: the screen of the project has to be there before the
   * others are called.
   */
  constructor(readonly app: App) {}

  /** As operators. */
  async add(...emails: string[]): Promise<void> {
    // 'addUser' opens the choice of people, while 'AddUser' below confirms it. They differ only in
    // the first letter.
    await this.app.byTestId('addUser').click()
    for (const email of emails) {
      await this.app.byTestId('ProjectItem').filter({ hasText: email }).click()
    }
    await this.app.byTestId('AddUser').filter({ visible: true }).click()
  }

  async remove(email: string): Promise<void> {
    await this.app.byTestId('userItem').filter({ hasText: email }).click()
    await this.app.byTestId('delete').click()
    await pressOk(this.app)
    await this.app.byTestId('userItem').filter({ hasText: email }).waitFor({ state: 'detached' })
  }

  /** He then answers for it in place of its creator. */
  async handOver(email: string): Promise<void> {
    await this.app.byTestId('editCreator').click()
    await this.app.byTestId('ManagerRow').filter({ hasText: email }).click()
    // Ends only when the new name stands in the place of the creator.
    await this.app.byTestId('ProjectCreator').getByText(email).waitFor()
  }

  async giveRole(email: string, role: 'Operator' | 'Viewer'): Promise<void> {
    const row = this.app.byTestId('TickRow').filter({ hasText: email })
    await row.getByTestId('RoleChoice').click()
    await row.getByRole('option', { name: role }).click()
    // Waits for the closed choice to show the role, so that the change has arrived before the test
    // goes on.
    await row.getByTestId('RoleChoice').getByText(role).waitFor()
  }
}

/** What a list's menu lets the user do with one of its rows. `no`: he is told that he may not. */
export async function tryActions(
  app: App,
  route: Parameters<typeof openRoutes>[1],
  name: string,
): Promise<Record<string, 'yes' | 'no'>> {
  const { page } = app
  // Each try can leave the list or change its state, so every action starts from a newly opened
  // menu.
  const openMenu = async () => {
    await openRoutes(app, route)
    await page.getByText(name, { exact: true }).filter({ visible: true }).first().waitFor()
    await app.byTestId('MenuBtn').filter({ visible: true }).click()
  }
  await openMenu()
  const answers: Record<string, 'yes' | 'no'> = {}
  // The names are read once, from the first menu. The loop then finds each item by its name in a
  // new menu, as the old one is gone.
  for (const action of await page.getByRole('menuitem').allInnerTexts()) {
    await openMenu()
    const item = page.getByRole('menuitem', { name: action, exact: true })
    // A disabled item is an answer by itself and is not clicked.
    if (await item.isDisabled()) {
      answers[action] = 'no'
      continue
    }
    await item.click()
    const button = page.getByRole('button', { name: action, exact: true })
    // Some actions first let the user select rows and then confirm with a button of the same name.
    // If an unselected row is there, it is selected and the button is pressed.
    const row = page.locator('[aria-pressed=false]').filter({ hasText: name })
    if ((await row.count()) > 0) {
      await row.click()
      await button.click()
    }
    // A button that is still there means that the action was not let through. If it is gone, or
    // the action never had one, the answer is 'yes'.
    answers[action] = (await button.count()) > 0 ? 'no' : 'yes'
  }
  return answers
}
