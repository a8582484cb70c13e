// @vitest-environment happy-dom
import { Filesystem } from '@capacitor/filesystem'
import { Share as SharePlugin } from '@capacitor/share'
import { beforeEach, expect, test, vi } from 'vitest'
import { createPhoneShare } from './share'

const uri = vi.hoisted(() => 'file:///data/files/Reports/Site%20A.pdf')
vi.mock('@capacitor/share', () => ({ Share: { share: vi.fn() } }))
// The real `Directory` stays, because the code under test reads `Directory.Data`; only
// `Filesystem` is replaced.
vi.mock('@capacitor/filesystem', async original => ({
  ...(await original<object>()),
  Filesystem: { stat: vi.fn(), getUri: async () => ({ uri }) },
}))

beforeEach(() => {
  // Resolving means that the file exists. The mocked `getUri` answers for whatever path it gets,
  // so `stat` alone decides this.
  vi.mocked(Filesystem.stat).mockResolvedValue({} as never)
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})

const path = 'Reports/Site A.pdf'

// An empty `activityType` gives 'closed'. Of the two errors only the message 'Share canceled'
// counts as a cancel; the other ends as 'failed'.
test.each([
  ['a choice', { activityType: 'com.mail' }, 'shared'],
  ['a sheet that was closed after one', { activityType: '' }, 'closed'],
  ['a cancel', new Error('Share canceled'), 'cancelled'],
  ['a failure', new Error('No provider'), 'failed'],
])('a phone hands over the file itself: %s', async (_, answer, outcome) => {
  const share = vi.mocked(SharePlugin.share)
  if (answer instanceof Error) share.mockRejectedValueOnce(answer)
  else share.mockResolvedValueOnce(answer)
  expect(await createPhoneShare().shareFile(path, 'Title', 'Text')).toBe(outcome)
  // The address goes on as `getUri` gave it, with `%20` still in it.
  expect(share).toHaveBeenCalledWith({ files: [uri], title: 'Title', text: 'Text' })
})

test('a report opens in a viewer, and without one in the share sheet', async () => {
  const view = vi.fn(async () => ({ isOpen: true }))
  const share = createPhoneShare({ view })
  // Forgets the calls of the cases above, which would otherwise break the check that no sheet was
  // opened.
  vi.mocked(SharePlugin.share).mockReset().mockResolvedValue({ activityType: 'com.drive' })
  expect(await share.openFile(path)).toBe('shared')
  expect(view).toHaveBeenCalledWith({ path, type: 'application/pdf' })
  expect(SharePlugin.share).not.toHaveBeenCalled()

  // Now the sheet is the way out, and its 'com.drive' makes the outcome 'shared' again.
  view.mockResolvedValue({ isOpen: false })
  expect(await share.openFile(path)).toBe('shared')
  expect(SharePlugin.share).toHaveBeenCalledOnce()

  vi.mocked(Filesystem.stat).mockRejectedValue(new Error('does not exist'))
  expect(await share.openFile('missing.pdf')).toBe('failed')
})
