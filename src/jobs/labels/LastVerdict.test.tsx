// @vitest-environment happy-dom
import { screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { ActionFileType, Status } from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import { pathOfJob } from '../../repositories/jobFiles'
import { writeLabels } from '../../repositories/labelFiles'
import { generateFileName } from '../../repositories/resultNames'
import { MarvexFileManager } from '../../storage/fileManager'
import { filePlaces } from '../../storage/filePlaces'
import { setUpPhone, show, until } from '../../ui/testFrame'
import { LastVerdict } from './LastVerdict'

setUpPhone()

const job = CurrentProfile
/**
 * Differs from the job in its name alone, and no result is stored for it.
 */
const other = { ...job, ProfileName: 'Another job' }
/**
 * Label, status and time all go into the name of the result file, which is why the test can write
 * files without content.
 */
const placeOf = (status: Status, timeStamp: number) =>
  filePlaces[ActionFileType.TESTRESULT]!({
    ...pathOfJob(job),
    TestResultName: generateFileName({ label: 'A-1', status, timeStamp }),
  })

/**
 * The verdict is read asynchronously, so this waits for it. Without an argument it expects the
 * element to be absent, as the optional chaining then yields undefined.
 */
const expectVerdict = (text?: string) =>
  until(() => expect(screen.queryByTestId('LastVerdict')?.textContent).toBe(text))

test('a label says how it was tested last, after each save, deletion and change of label or job', async () => {
  await writeLabels(pathOfJob(job), ['A-1', 'A-2'])
  await MarvexFileManager.writeText(placeOf(Status.PASS, 1), '')
  const draw = show(<LastVerdict label="A-1" job={job} />)
  await expectVerdict('Last done: Pass')
  // The later time stamp, 2 against 1, makes this the last test.
  await MarvexFileManager.writeText(placeOf(Status.FAIL_BORDER, 2), '')
  await expectVerdict('Last done: Fail*')
  // With the newer result gone, the pass with time stamp 1 is the last one again.
  await MarvexFileManager.deleteFileOrFolder(placeOf(Status.FAIL_BORDER, 2))
  await expectVerdict('Last done: Pass')

  // At no time does it stand beside what it does not belong to.
  draw(<LastVerdict label="A-2" job={job} />)
  // Checked without waiting: the old verdict has to go in the same render that brings the new
  // label, not when the next reading is done.
  expect(screen.queryByTestId('LastVerdict')).toBeNull()
  draw(<LastVerdict label="A-1" job={job} />)
  await expectVerdict('Last done: Pass')
  draw(<LastVerdict label="A-1" job={other} />)
  expect(screen.queryByTestId('LastVerdict')).toBeNull()
  await expectVerdict(undefined)
})
