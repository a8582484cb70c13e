// @vitest-environment happy-dom
import { screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { QueueActionType, UserAction } from '../core/constants'
import { setCurrentUser } from '../core/current'
import { fileChange } from '../repositories/queuedFiles'
import {
  ASIDE,
  type AsideReason,
  listWaitingChanges,
  putAside,
  queueChange,
  readDueChange,
  tryAgain,
} from '../repositories/queueLog'
import { inOneStep } from '../storage/storageManager'
import { phone, setUpPhone, showScreen, textOf, until, wait } from '../ui/testFrame'
import { countUnsent } from './countUnsent'
import { UnsentResults } from './UnsentResults'

setUpPhone()

async function refuse(label: string, reason: AsideReason, action?: QueueActionType) {
  const TestResultName = `F1$&${label}$&Pass$&3$&5$&1000`
  const path = { ProjectName: 'Tower', ProfileName: 'Riser', TestResultName }
  await phone.files.write(`Marvex/Projects/Tower/Riser/TestResults/${TestResultName}.json`, '{}')
  await inOneStep(storage =>
    queueChange(fileChange(UserAction.UPLOAD_TEST_RESULT, path, action), storage),
  )
  const change = (await readDueChange((await listWaitingChanges())[0]!))!
  await inOneStep(storage => putAside(change, reason, storage))
}

test('the home screen counts each result that was refused once, until it is sent after all', async () => {
  setCurrentUser({ isLocal: false, sharedfodlerurl: 'folder' })
  await refuse('A', 'notAllowed')
  await refuse('A', 'notAllowed', QueueActionType.MODIFIED)
  await refuse('B', 'otherOrganisation')
  await showScreen(UnsentResults)
  await until(() => expect(textOf('UnsentResults')).toMatch(/: 1$/))
  await refuse('C', 'refused')
  await wait(2000)
  await until(() => expect(textOf('UnsentResults')).toMatch(/: 2$/))
  await tryAgain(({ reason }) => reason !== 'otherOrganisation')
  await wait(2000)
  await until(() => expect(screen.queryByTestId('UnsentResults')).toBeNull())
})

test('a result counts also where an older version has queued it', async () => {
  await refuse('A', 'notAllowed')
  const [entry] = await phone.files.list(`Marvex/${ASIDE}`)
  const text = await phone.files.readText(entry!.path)
  await phone.files.write(entry!.path, text.replace(',"FLAGS":[]', ''))
  expect(await countUnsent()).toBe(1)
})
