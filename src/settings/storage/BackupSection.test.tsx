// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { useMemoryPlatform } from '../../platform/standIns/memory'
import { press, setUpPhone, show, textOf, until } from '../../ui/testFrame'
import { BackupSection } from './BackupSection'

setUpPhone()

test.each([
  ['android', true],
  ['web', false],
] as const)('a failed backup on %s asks for a Documents folder: %s', async (system, isAsking) => {
  const phone = useMemoryPlatform({ device: { system } })
  await phone.files.makeFolder('Marvex')
  phone.documents.problem = new Error('ENOSPC')
  show(<BackupSection />)
  press('StorageBackup')
  await until(() => expect(textOf('PopupModal')).toMatch(/failed/i))
  expect(textOf('PopupModal')!.includes('Documents folder')).toBe(isAsking)
})
