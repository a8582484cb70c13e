import type { Locator, Page } from 'playwright-core'
import { readTrunkFiber, type Trunk } from '../src/measurement/mpoFixture'

/** What a browser finds on the air. */
export interface Peripheral {
  name: string
  /** Advertised, by its short id. */
  service: string
  /** Bytes by the ids of service and characteristic, such as "180A/7711"; those off the base are whole. */
  values: Record<string, number[]>
}

export type Report = [target: string, bytes: number[]]

export interface RealTester extends Peripheral {
  /** What it sends after a command, or, without one, after a subscription. */
  answer(target: string, command?: number[]): Report[]
}

export const fiberStream = '8800/8823'

/** The testers around the user, and what the user does with them outside the app. */
export abstract class Surroundings {
  constructor(protected readonly testers: readonly RealTester[]) {}

  /** Puts the testers on the air, before the app starts in the page. */
  abstract prepare(page: Page): Promise<void>

  /** The next scan opens the browser's list: the user will choose this tester, or close the list. */
  abstract choose(name?: string): Promise<void>

  /** A tester says something by itself. */
  abstract report(name: string, ...report: Report): Promise<void>

  abstract loseLink(name: string): Promise<void>

  /** An MPO tester goes round the fibers of a trunk, again and again, until the app shows something. */
  async readTrunk(name: string, trunk: Trunk, shown: Locator): Promise<void> {
    while (!(await shown.isVisible())) {
      for (let fiber = 1; fiber <= trunk.fibers; fiber++) {
        await this.report(name, fiberStream, readTrunkFiber(fiber, trunk))
      }
    }
  }

  protected find(name: string): RealTester {
    return this.testers.find(tester => tester.name === name)!
  }

  /** What a tester sends once it has heard a command or a subscription. */
  protected async answer(name: string, target: string, command?: number[]): Promise<void> {
    for (const report of this.find(name).answer(target, command)) await this.report(name, ...report)
  }
}
