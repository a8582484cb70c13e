/*
 * Drives a whole Inspection against a platform in memory, with only the analysis of the picture
 * mocked. The tests act as the user does, through the link and the capture, and as the probe does,
 * by changing its network or its picture. They then read the live states and the status line made
 * from them. Time is faked, so waits of a minute pass at once, but nothing that depends on a timer
 * or a promise moves on until wait() is called. Each test has to open an inspection, because the
 * clean-up leaves it.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { ToastService } from '../core/toastService'
import { toBase64 } from '../platform/base64'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { analyzeFrame } from './analysis/analyzeFrame'
import { Inspection } from './inspection'
import { describeStatus } from './inspectionStatus'
import { phoneMemory, setAutoConnect, setDisconnectOnLeave } from './probeNetworks'

vi.mock('./analysis/analyzeFrame')

/**
 * The two differ in their third byte alone, which is enough to tell from the Base64 text which one
 * was judged.
 */
const face = new Uint8Array([0xff, 0xd8, 1, 0xff, 0xd9])
const nextFace = new Uint8Array([0xff, 0xd8, 2, 0xff, 0xd9])
const passed = { record: { verdict: { overall: 'PASS' as const } }, advisory: 'Close' }

let phone: MemoryPlatform
let inspection: Inspection
let leave: () => void

/**
 * Without an argument the clock stands still, but promises that are already due get to run.
 */
const wait = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds)
const link = () => inspection.link.state.read()
const capture = () => inspection.capture.state.read()
const isWatched = () => phone.probe.watched !== undefined
/**
 * Joins the states of the capture, the link and the video into the line that the user reads, so a
 * test can check all three at once.
 */
const status = () =>
  describeStatus({
    capture: capture().run,
    link: link().run,
    currentSsid: link().currentSsid,
    video: inspection.video.state.read(),
    isDemo: inspection.isDemo,
  })

/**
 * Keeps the function that closes the inspection for afterEach, and waits so that the first look at
 * the network is over when a test goes on.
 */
async function open(isDemo = false): Promise<void> {
  inspection = new Inspection({ jobType: 'SINGLEMODE' }, isDemo)
  leave = inspection.open()
  await wait()
}

/** With the video on. */
async function openOnProbe(): Promise<void> {
  // Has to be set before open(), which looks for the network the phone is in.
  phone.probe.wifi!.joined = 'TCH_1'
  await open()
  phone.probe.show(face)
}

/** As the user does it in the dialog. */
async function connect(ssid?: string): Promise<void> {
  // The wait lets the search of the dialog end before a network is selected. Without a name, the
  // connection goes to whatever the dialog has selected by itself.
  inspection.link.openDialog()
  await wait()
  if (ssid) inspection.link.select(ssid)
  inspection.link.connectSelected()
  await wait()
}

// The fake clock comes first, so that timers started from here on are under the control of wait().
// A new platform for each test keeps remembered networks and settings from reaching the next one.
// The mock is reset too, since several tests count its calls.
beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
  phone = useMemoryPlatform()
  vi.mocked(analyzeFrame).mockReset().mockResolvedValue(passed)
})
afterEach(() => {
  // Runs before the real clock is back, so that the inspection can still clear its fake timers.
  // Some tests have called it already, so a second call must do no harm.
  leave()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

describe('at its opening', () => {
  test('a phone that is in the network of a probe shows its video', async () => {
    await openOnProbe()
    expect(phone.probe.watched).toBe('http://192.168.1.1/stream')
    expect(link()).toMatchObject({ currentSsid: 'TCH_1', isDialogOpen: false, notice: null })
    // Nobody used the dialog: a network that the phone was already in is remembered as well.
    expect(await phoneMemory.knownProbes()).toEqual(['TCH_1'])
  })

  test('nothing happens by itself on a phone that is elsewhere', async () => {
    phone.probe.wifi!.inRange = ['TCH_1']
    await open()
    expect(link()).toMatchObject({ run: 'ready', isDialogOpen: false, notice: null })
    expect(isWatched()).toBe(false)
  })

  test('a phone without Wi-Fi says so', async () => {
    phone.probe.wifi!.isTurnedOn = false
    await open()
    expect(link()).toMatchObject({ isDialogOpen: true, notice: 'INSPECTION_WIFI_DISABLED' })
  })

  // Only a single network in range is joined without asking. With two, the dialog opens with the
  // first one selected; with none, it opens with nothing selected.
  test.each([
    ['joined when it is the only one', ['TCH_1'], 'TCH_1', false],
    ['offered when there are several', ['TCH_1', 'TCH_2'], undefined, true],
    ['missed when there is none', [], undefined, true],
  ])('a probe is %s, if the user wishes it', async (_, inRange, joined, isDialogOpen) => {
    // Set before open(), as the wish is acted on at the opening.
    await setAutoConnect(true)
    phone.probe.wifi!.inRange = inRange
    await open()
    expect(phone.probe.wifi!.joined).toBe(joined)
    expect(link()).toMatchObject({ isDialogOpen, selected: inRange[0] ?? null })
  })
})

describe('the way to a probe', () => {
  // A refusal comes as an answer, the last case as an error. Either way the link must be ready for
  // another try and must not watch anything.
  test.each([
    ['DECLINED', 'INSPECTION_JOIN_DECLINED'],
    ['NOT_PERMITTED', 'INSPECTION_JOIN_NOT_PERMITTED'],
    ['BACKGROUNDED', 'INSPECTION_JOIN_BACKGROUNDED'],
    [new Error('no answer'), 'INSPECTION_JOIN_FAILED'],
  ] as const)('is explained when it ends with %s', async (outcome, notice) => {
    phone.probe.wifi!.inRange = ['TCH_1']
    phone.probe.wifi!.outcome = outcome
    await open()
    await connect()
    expect(link()).toMatchObject({ run: 'ready', notice, currentSsid: null })
    expect(isWatched()).toBe(false)
  })

  test('shows the video as soon as the phone is there, though it says so much later', async () => {
    const { wifi } = phone.probe
    // The phone is in the network after 5 seconds, but join() answers only after 30. The checks
    // fall at 4, 6 and 30 seconds: not yet watched, watched though join() is still open, and ready
    // with the picture kept.
    wifi!.join = async () => {
      setTimeout(() => (wifi!.joined = 'TCH_1'), 5000)
      await new Promise(resolve => setTimeout(resolve, 30_000))
      return 'JOINED'
    }
    await open()
    await connect('TCH_1')
    await wait(4000)
    expect([isWatched(), status()]).toEqual([false, 'Connecting to probe…'])
    await wait(2000)
    expect(isWatched()).toBe(true)
    phone.probe.show(face)
    await wait(24_000)
    expect(link()).toMatchObject({ run: 'ready', currentSsid: 'TCH_1' })
    expect(inspection.video.state.read().picture).toBe(face)
  })

  test('is not done when the phone stays in its old network', async () => {
    // Claims success without changing the network. The link goes on looking: it is still
    // connecting after 9 seconds and has given up by 11.
    phone.probe.wifi!.join = async () => 'JOINED'
    await open()
    await connect('TCH_1')
    await wait(9000)
    expect(link().run).toBe('connecting')
    await wait(2000)
    expect(link()).toMatchObject({ run: 'ready', notice: 'INSPECTION_JOIN_NOT_SWITCHED' })
  })

  test('waits for the user where only he can join networks', async () => {
    // Stands for a platform on which the app has no access to the Wi-Fi. The notice then asks the
    // user to join by hand, and the first picture is the sign that he has done so, which clears
    // it.
    phone.probe.wifi = undefined
    await open()
    expect(status()).toBe('Ready. Connect to the probe WiFi, then press Play.')
    await connect()
    expect(link()).toMatchObject({ run: 'ready', notice: 'INSPECTION_MANUAL_JOIN' })
    phone.probe.show(face)
    await wait(1000)
    expect([link().notice, status()]).toEqual([null, 'Live — 0 fps, 0 KB/s'])
    inspection.link.disconnect()
    await wait()
    expect([link().notice, isWatched()]).toEqual([null, false])
    await connect()
    expect(isWatched()).toBe(true)
  })

  test('is gone back by the user, who can come again', async () => {
    await openOnProbe()
    inspection.link.disconnect()
    expect(status()).toBe('Disconnecting...')
    // Long enough to show that the link does not come back by itself after the user has left.
    await wait(20_000)
    expect(link()).toMatchObject({ run: 'disconnected', currentSsid: null, notice: null })
    expect([isWatched(), phone.probe.wifi!.joined]).toEqual([false, undefined])
    // No name is given, so the dialog has to select TCH_1 again by itself.
    await connect()
    expect([isWatched(), phone.probe.wifi!.joined]).toEqual([true, 'TCH_1'])
  })

  test('leads to another probe when the user chooses one', async () => {
    await openOnProbe()
    phone.probe.wifi!.inRange = ['TCH_1', 'TCH_2']
    await connect('TCH_2')
    expect([phone.probe.wifi!.joined, link().currentSsid, isWatched()]).toEqual([
      'TCH_2',
      'TCH_2',
      true,
    ])
  })

  test('is still there when the phone cannot leave the network', async () => {
    await openOnProbe()
    // The phone refuses to leave, so the network is still named, although the link counts as
    // disconnected and says why.
    phone.probe.wifi!.leave = async () => false
    inspection.link.disconnect()
    await wait()
    expect(link()).toMatchObject({
      run: 'disconnected',
      currentSsid: 'TCH_1',
      notice: 'INSPECTION_DISCONNECT_FAILED',
    })
  })

  test('is taken again when the phone has gone elsewhere, once a minute', async () => {
    await openOnProbe()
    await wait(1000)
    // Takes away the network and the picture together. After 13 seconds the phone has not been
    // sent back yet; the 2 seconds that follow are enough for that, if another try is allowed.
    const lose = async () => {
      phone.probe.wifi!.joined = undefined
      phone.probe.show(undefined)
      await wait(13_000)
      expect([phone.probe.wifi!.joined, status()]).toEqual([undefined, 'Connecting to probe…'])
      await wait(2000)
    }
    await lose()
    expect(phone.probe.wifi!.joined).toBe('TCH_1')
    phone.probe.show(face)
    await wait(1000)
    // The first return came at most 16 seconds after the opening, and this loss ends at 32, so the
    // minute between two tries is not over. A further 60 seconds bring the clock to 92, and the
    // probe is joined again.
    await lose()
    expect(phone.probe.wifi!.joined).toBeUndefined()
    await wait(60_000)
    expect(phone.probe.wifi!.joined).toBe('TCH_1')
  })

  test('is not taken again while only the video has stopped', async () => {
    await openOnProbe()
    // The phone stays in the network of the probe and only the picture is gone. Joining again
    // would not help, so join() must not be called even within a minute.
    phone.probe.wifi!.join = vi.fn()
    phone.probe.show(undefined)
    await wait(60_000)
    expect(phone.probe.wifi!.join).not.toHaveBeenCalled()
  })

  test.each([
    [true, undefined],
    [false, 'TCH_1'],
  ])('ends with the inspection: %s', async (isWished, joined) => {
    await setDisconnectOnLeave(isWished)
    // Joining takes 5 seconds, while the inspection is left at once. The phone thus enters the
    // network only after the end, and has to be taken out of it again if the user wishes so.
    phone.probe.wifi!.join = async () => {
      await new Promise(resolve => setTimeout(resolve, 5000))
      phone.probe.wifi!.joined = 'TCH_1'
      return 'JOINED'
    }
    await open()
    await connect('TCH_1')
    leave()
    await wait(10_000)
    expect([phone.probe.wifi!.joined, isWatched()]).toEqual([joined, false])
  })
})

describe('an end face', () => {
  test('is judged by the picture on show, which stays until the user goes back', async () => {
    await openOnProbe()
    inspection.capture.test()
    // A second press during the analysis must not start another one, which the count of calls
    // below proves.
    inspection.capture.test()
    expect(status()).toBe('Analysing…')
    await wait()
    expect(analyzeFrame).toHaveBeenCalledExactlyOnceWith(toBase64(face), {
      jobType: 'SINGLEMODE',
      probeSsid: 'TCH_1',
    })
    const { record, advisory } = passed
    const endFace = { frameBase64: toBase64(face), record, advisory, probeSsid: 'TCH_1' }
    expect(capture()).toEqual({ run: 'RESULT', endFace })
    // The result has paused the video, so the new picture is held back until retake() plays it
    // again.
    phone.probe.show(nextFace)
    expect(inspection.video.state.read().picture).toBe(face)
    inspection.capture.retake()
    expect(capture().run).toBe('LIVE')
    expect(inspection.video.state.read().picture).toBe(nextFace)
  })

  test('is judged also while the video is paused, which it stays', async () => {
    await openOnProbe()
    inspection.capture.togglePlaying()
    phone.probe.show(nextFace)
    // A picture this old would be refused in a running video. In a paused one it is what the user
    // chose to look at, so it is judged.
    await wait(60_000)
    expect(status()).toBe('Stopped')
    inspection.capture.test()
    await wait()
    expect(capture().endFace?.frameBase64).toBe(toBase64(face))
    inspection.capture.retake()
    // retake() plays the video only if it was playing before the result, and here it was not.
    expect(status()).toBe('Stopped')
  })

  test('is not judged by a picture that is old, which is told until there is a new one', async () => {
    await openOnProbe()
    // No new picture for 3.5 seconds puts the running video behind. The notice is still there 2
    // seconds later and goes only after a new picture has come.
    await wait(3500)
    inspection.capture.test()
    await wait(2000)
    expect([capture().run, link().notice]).toEqual(['LIVE', 'INSPECTION_SLOW'])
    expect(analyzeFrame).not.toHaveBeenCalled()
    phone.probe.show(nextFace)
    await wait(1000)
    expect(link().notice).toBeNull()
    inspection.capture.test()
    await wait()
    expect(capture().endFace?.frameBase64).toBe(toBase64(nextFace))
  })

  test('is judged though the phone cannot tell whose network it is in', async () => {
    phone.probe.wifi = undefined
    await open()
    phone.probe.show(face)
    inspection.capture.test()
    await wait()
    // The missing name does not hold up the analysis; it is only left undefined in the result.
    expect(capture()).toMatchObject({ run: 'RESULT', endFace: { probeSsid: undefined } })
  })

  test('is not judged without a picture', async () => {
    await openOnProbe()
    // The link explains the missing picture, and the capture returns to LIVE without asking for an
    // analysis.
    phone.probe.show(undefined)
    inspection.capture.test()
    await wait()
    expect([capture().run, link().notice]).toEqual(['LIVE', 'INSPECTION_JOIN_FAILED'])
    expect(analyzeFrame).not.toHaveBeenCalled()
  })

  test('that cannot be judged says so', async () => {
    const toast = vi.spyOn(ToastService, 'show').mockReturnValue()
    // An answer without a record is what counts as a failure; the promise itself does not reject.
    vi.mocked(analyzeFrame).mockResolvedValue({ error: 'no worker' })
    await openOnProbe()
    inspection.capture.test()
    await wait()
    expect(capture().run).toBe('LIVE')
    expect(toast).toHaveBeenCalledOnce()
  })
})

test('simulated probes show another end face every few seconds, and at once when they are played again', async () => {
  const names = await phone.assets.list('inspection')
  // Each file gets its own empty array. The pictures are compared by identity below, so their
  // content does not matter.
  const files = new Map(names.map(name => [`inspection/${name}`, new Uint8Array()]))
  phone.assets.readBytes = async path => files.get(path)!
  await open(true)
  inspection.capture.test()
  await wait()
  // The demo has its own probe, so the one in memory is not watched at all.
  expect([link().notice, isWatched()]).toEqual(['INSPECTION_JOIN_FAILED', false])
  inspection.link.openDialog()
  // Covers the 450 ms that the simulated search takes; the 1000 ms further down cover the 900 ms
  // of joining.
  await wait(500)
  expect(link()).toMatchObject({ known: ['TCH_DEMO_01', 'PFI_DEMO_02'], selected: 'TCH_DEMO_01' })
  inspection.link.connectSelected()
  await wait(1000)
  expect([status(), link().notice]).toEqual(['TCH_DEMO_01', null])

  const picture = () => inspection.video.state.read().picture
  const seen = [picture()]
  // Odd rounds let the timer run for its 5 seconds, which brings another picture. Even rounds
  // pause, see the same picture after 5 seconds, and get another as soon as the video plays again.
  // Playing restarts the timer, so the next odd round again meets exactly one change.
  for (let time = 0; time < 50; time++) {
    if (time % 2) await wait(5000)
    else {
      inspection.capture.togglePlaying()
      await wait(5000)
      expect(picture()).toBe(seen.at(-1))
      inspection.capture.togglePlaying()
      await wait()
    }
    expect(picture()).not.toBe(seen.at(-1))
    seen.push(picture())
  }
  // The order is random, but 51 pictures, none equal to the one before, make it all but certain
  // that each of the five has come up.
  expect(new Set(seen).size).toBe(5)
  leave()
  await wait()
  // Networks of the demo must not turn up among those that the phone remembers for real probes.
  expect(await phoneMemory.knownProbes()).toEqual([])
})
