import { expect, test, vi } from 'vitest'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { readCompanyLogo, storeCompanyLogo } from './companyLogo'

const bytes = (text: string) => new TextEncoder().encode(text)
const readLogo = async () => atob((await readCompanyLogo())?.split('base64,')[1] ?? '')

test('a new logo takes the place of any old one, which stays when the disk refuses', async () => {
  const { files } = useMemoryPlatform()
  expect(await readCompanyLogo()).toBeUndefined()
  await storeCompanyLogo({ content: bytes('first'), extension: 'jpg' })
  await files.write('Marvex/Projects/Tower/Riser/companyLogo.jpg', 'of a job')

  await storeCompanyLogo({ content: bytes('second'), extension: 'png' })
  expect(await readLogo()).toBe('second')
  await storeCompanyLogo({ content: bytes('third'), extension: 'png' })
  expect(await readLogo()).toBe('third')

  vi.spyOn(files, 'apply').mockRejectedValue(new Error('ENOSPC'))
  for (const extension of ['png', 'jpg'] as const) {
    await expect(storeCompanyLogo({ content: bytes('fourth'), extension })).rejects.toThrow(
      'ENOSPC',
    )
  }
  expect(await readLogo()).toBe('third')
  const names = async (folder: string) => (await files.list(folder)).map(({ name }) => name)
  expect(await names('Marvex/Projects')).toEqual(['Tower', 'companyLogo.png'])
  expect(await names('Marvex/Projects/Tower/Riser')).toEqual(['companyLogo.jpg'])
})
