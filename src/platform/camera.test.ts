import { expect, test, vi } from 'vitest'
import { createCamera } from './camera'

test('a page from which the browser hides the camera is told that it does not open', async () => {
  vi.stubGlobal('navigator', {})
  const camera = createCamera().open({} as HTMLVideoElement)
  await expect(camera.ready).rejects.toThrow()
  camera.close()
  vi.unstubAllGlobals()
})
