import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { buildSettings } from '../../core/buildSettings'
import { decryptWithPassphrase } from '../../core/ciphers'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { completeRegistration, keepRegistration, updateOrganization } from './registration'

const organization = {
  organizationEmail: 'ann@example.com',
  name: 'Fiber',
  shareFolderId: 'folder-1',
}
const account = { email: 'robot@example.com', privateKey: '-----BEGIN\nkey\n-----END' }
const inPrograms = '-----BEGIN\\nkey\\n-----END'
const FILE = 'Marvex/ServiceAccount.json'

let phone: MemoryPlatform
let asked: [path: string, question: Record<string, unknown>][]
let answers: Record<string, () => Response>

beforeEach(() => {
  phone = useMemoryPlatform()
  vi.spyOn(buildSettings, 'organizationService', 'get').mockReturnValue('https://service.example')
  asked = []
  answers = {}
  phone.http.server = async request => {
    const { pathname } = new URL(request.url)
    asked.push([pathname, await request.json()])
    expect(request.headers.get('Content-Type')).toBe('application/json')
    return answers[pathname]?.() ?? new Response('', { status: 503 })
  }
})
afterEach(() => {
  vi.restoreAllMocks()
})

test('the service gives an organisation its account', async () => {
  const data = { privateKey: inPrograms, serviceAccountEmail: account.email }
  answers['/updateOrganization'] = () => Response.json({ data })
  expect(await updateOrganization(organization)).toEqual(account)
  expect(asked).toEqual([
    ['/updateOrganization', { ...organization, deviceOs: 'android', deviceType: 'Phone' }],
  ])
  answers['/updateOrganization'] = () => new Response('')
  expect(await updateOrganization(organization)).toBeUndefined()
  answers = {}
  await expect(updateOrganization(organization)).rejects.toThrow('request failed')
})

test('a registration waits until the service knows the organisation with its account', async () => {
  await keepRegistration(organization, account)
  const text = await phone.files.readText(FILE)
  const { Version, Type, Data } = JSON.parse(text)
  expect([Version, Type, Data.Email]).toEqual([1, 'ServiceAccount', 'ann@example.com'])
  expect(decryptWithPassphrase(Data.PrivateKey, buildSettings.sharedFolderKey)).toBe(inPrograms)

  const known = (serviceAccountEmail: string) => () =>
    Response.json([{ organizationEmail: 'ann@example.com', serviceAccountEmail }])
  const stays = async () => {
    await completeRegistration()
    return phone.files.exists(FILE)
  }
  expect(await stays()).toBe(true)
  answers['/updateOrganization'] = () => new Response('')
  expect(await stays()).toBe(true)
  answers['/getOrganizationdataByEmailId'] = known('another@example.com')
  expect(await stays()).toBe(true)
  answers['/getOrganizationdataByEmailId'] = known(account.email)
  // One that was never enciphered is sent as it is.
  await phone.files.write(FILE, text.replace(Data.PrivateKey, 'plain'))
  expect(await stays()).toBe(false)

  const updates = asked.filter(([path]) => path === '/updateOrganization')
  expect(updates.map(([, { privateKey }]) => privateKey)).toEqual([
    ...[inPrograms, inPrograms, inPrograms],
    'plain',
  ])
  expect(updates[0]![1]).toMatchObject({ ...organization, serviceAccountEmail: account.email })
  asked = []
  await completeRegistration()
  expect(asked).toEqual([])
})
