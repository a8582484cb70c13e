// The stored results that a report is made from.
import { LogCategory } from '../core/constants'
import { logError, logInfo } from '../core/log'
import type { AnyTestResult } from '../core/records'
import { inGroups } from '../repositories/inGroups'
import { TestResultRepo } from '../repositories/testResultRepo'

/** How many files are read at once. */
export const GROUP = 16

/** The result of each name, in their order; nothing in the place of one that cannot be read. */
export async function fetchTestResults(
  names: readonly string[],
  ProjectName: string,
  ProfileName: string,
): Promise<(AnyTestResult | undefined)[]> {
  const results = await inGroups(names, GROUP, name =>
    TestResultRepo.getTestResultDataByFileName(name, ProjectName, ProfileName).catch(error => {
      logError(`'${name}' is not reported`, LogCategory.DATABASE, error)
      return undefined
    }),
  )
  const text = 'Data from the test result of creating a dynamic table has been fetched.'
  logInfo(text, LogCategory.DATABASE, names.length)
  return results
}
