/*
 * Runs whole updates through UpdateRun against a platform in memory and a scripted tester, on a
 * fake clock. A test ships an image, connects a tester with chosen versions, opens a run and lets
 * update press the button and move the time. It then compares the end state, the bytes that were
 * written and what is left of the connection. Many tests spoil one numbered write and then try
 * again, to show that a failed update can be repeated.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { acknowledge, askFor, ScriptedUpdate, updateTargets } from '../ble/scriptedUpdate'
import { CopperDeviceType } from '../core/constants'
import {
  AutomatedAutoTestInfo,
  CurrentDeviceInfo,
  setAutomatedAutoTestInfo,
  setCurrentDeviceInfo,
  setCurrentSettingsInfo,
} from '../core/current'
import { DeviceInfoModel } from '../core/records'
import { store } from '../core/store'
import { ToastService } from '../core/toastService'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import type { ScriptedAnswer } from '../platform/standIns/bleScripted'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { isFirmwareUpdating } from '../tester/firmwareUpdating'
import { rememberedLink } from '../tester/rememberedLink'
import { watchTester } from '../tester/testerContext'
import { UpdateRun } from './updateRun'

/**
 * Names of the form service/characteristic, which `say` splits at the slash.
 */
const { announce, chunk, copperCommand, copperData } = updateTargets
const power = '8800/8810'
/** All testers tell whether they are charged. */
const state = 'read 180F/2A1A'
const id = 'aa:01'
/**
 * Against `current`, a tester with both of these is due a new processor image and a new radio.
 * Tests mix the two to have just one part due.
 */
const old = { processor: '4.1.40', radio: '4.2.20' }
const current = { processor: '4.1.46', radio: '4.2.28' }

let phone: MemoryPlatform
let tester: ScriptedUpdate
let run: UpdateRun
let toasts: string[]
/**
 * What has to be undone after a test, such as the ends of each opened run.
 */
let ends: (() => void)[]

/** Not twice the same byte in a row, nor the same chunk. */
const imageOf = (size: number) =>
  Uint8Array.from({ length: size }, (_, index) => (index * 7 + (index >> 8)) % 256)
/**
 * For a processor 97 chunks: 96 of 208 bytes and one of 32. For a copper tester 84 pieces: 83 of
 * 240 bytes and one of 80. The write numbers in the tests below rest on this size.
 */
const image = imageOf(20_000)
const pack = Uint8Array.of(80, 75, 3, 4)

const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

/**
 * Each report comes 5 ms later, when the handler of the write that caused it has returned.
 */
function say(reports: [target: string, bytes: number[]][]): void {
  for (const [target, bytes] of reports) {
    const [service = '', characteristic = ''] = target.split('/')
    setTimeout(() => phone.ble.notify(service, characteristic, bytes, id), 5)
  }
}

/** The tester takes new firmware; `upset` may have it say something else, or nothing. */
function takeFirmware(upset?: (count: number, target: string) => [string, number[]][] | undefined) {
  // A new tester has received nothing yet, so a second try must bring the whole image again.
  tester = new ScriptedUpdate()
  // One count for all four targets, from 1: the announcement to a processor is write 1, and its
  // chunk n is write n + 1 when they go in order.
  let count = 0
  for (const target of [announce, chunk, copperCommand, copperData]) {
    phone.ble.respond(`write ${target}`, bytes => {
      const answer = tester.answer(target, bytes)
      // Only undefined lets the scripted answer through; an empty list is an answer too and means
      // silence. The tester has taken the bytes in either case.
      say(upset?.(++count, target) ?? answer)
      return undefined
    })
  }
}

async function connect(versions: typeof old, device: Partial<DeviceInfoModel> = {}) {
  const known = { IsConnected: true, Name: 'T-1', SerialNumber: 'M1', BatteryPercentage: 80 }
  const { processor: STMVersion, radio: NRFVersion } = versions
  // Later sources win, so `device` can override the versions and the known values.
  setCurrentDeviceInfo(
    Object.assign(new DeviceInfoModel(), known, { STMVersion, NRFVersion }, device),
  )
  // Not awaited at once: the fake clock moves only by `wait`, which has to come between the start
  // of the connection and its result.
  const linked = DeviceManagerProxy().deviceConnect(id)
  await wait(100)
  await linked
  store.dispatch({ type: 'SET_BLECONNECT', payload: { id } })
}
const copper = { CopperTesterON: true, CopperDeviceType: CopperDeviceType.COPPER_POE }

function open(isForced = false): void {
  run = new UpdateRun(isForced)
  ends.push(run.open())
}

/**
 * A minute exceeds the 30 s of silence, the 10 s of settling and the 8 s of a copper confirmation,
 * so by default a run has reached its end when its state is read.
 */
async function update(milliseconds = 60_000) {
  run.press()
  await wait(milliseconds)
  return run.state.read().run
}

const ship = (content: (name: string) => Uint8Array) =>
  vi.spyOn(phone.assets, 'readBytes').mockImplementation(async path => content(path))

beforeEach(() => {
  vi.useFakeTimers()
  // A new platform for each test, so written bytes, answers and installs do not carry over.
  phone = useMemoryPlatform()
  store.dispatch({ type: 'RESET_APP_STATE' })
  setCurrentSettingsInfo({})
  toasts = []
  ToastService.setToastRef(text => toasts.push(text))
  ship(name => (name.endsWith('.zip') ? pack : image))
  takeFirmware()
  ends = [watchTester()]
})
afterEach(async () => {
  // Lets pending timers run out while the watchers are still there, and before the real clock
  // returns.
  await wait(60_000)
  for (const end of ends) end()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

describe('the measurement processor', () => {
  const upTo = (chunks: number) => Array.from({ length: chunks }, (_, index) => index + 1)

  // The plan turns the number of chunks into the order of requests. 2080 bytes fill ten chunks
  // exactly, which makes an eleventh, empty one; the third case never asks for it. 5000 bytes make
  // 25 chunks, the last of 8 bytes, and that one goes first when asked for backwards.
  test.each<[string, number, (chunks: number) => number[]]>([
    ['in order', 79_542, upTo],
    ['when it fills its chunks', 2080, upTo],
    ['without its empty last chunk', 2080, chunks => upTo(chunks - 1)],
    ['when each chunk is asked for twice', 5000, chunks => upTo(chunks).flatMap(n => [n, n])],
    ['backwards', 5000, chunks => upTo(chunks).reverse()],
  ])('receives its image byte by byte: %s', async (_, size, plan) => {
    ship(() => imageOf(size))
    tester.plan = plan
    await connect({ ...current, processor: old.processor })
    open()
    expect(await update()).toBe('succeeded')
    expect(Buffer.compare(tester.image, imageOf(size))).toBe(0)
    // Told to restart, the tester has to be connected anew.
    expect(phone.ble.written(power)).toEqual([[1]])
    expect([CurrentDeviceInfo.IsConnected, rememberedLink()]).toEqual([false, undefined])
    // The run ended this link itself, so the store must not show it as a lost one.
    expect(store.getState().bleConnectInfo.isDeviceDisconnect).toBe(false)
  })

  test('answers no request for a chunk that is not there', async () => {
    // Write 3 is chunk 2. Of the three requests after it only the one for chunk 3 is within 1 to
    // 97.
    takeFirmware(count => (count === 3 ? [askFor(0), askFor(98), askFor(3)] : undefined))
    await connect({ ...current, processor: old.processor })
    open()
    expect(await update()).toBe('succeeded')
    expect(phone.ble.written(chunk).map(frame => frame![0])).not.toContain(0)
    // Exactly 97: neither the request for 0 nor the one for 98 has led to a write.
    expect(phone.ble.written(chunk)).toHaveLength(97)
    expect(Buffer.compare(tester.image, image)).toBe(0)
  })

  // 97 chunks, after the announcement.
  const drop = () => {
    phone.ble.drop(id)
    return []
  }
  // The number is the write at which the tester misbehaves: 49 is chunk 48 and 98 is the last
  // chunk. The boolean tells whether the link outlasts the failure. Silence ends a run after 30 s
  // and a complaint after 5 s, while an acknowledgement of 0 with no chunk missing ends it at
  // once.
  test.each<[string, number, () => [string, number[]][], boolean]>([
    ['is lost at 1 %', 2, drop, false],
    ['is lost at 50 %', 49, drop, false],
    ['is lost at 99 %', 97, drop, false],
    ['never asks', 1, () => [], true],
    ['asks no more', 49, () => [], true],
    ['has not taken the image', 98, () => [acknowledge(0)], true],
    ['complains', 49, () => [askFor(1, 0)], true],
  ])('that %s fails, and succeeds with the next try', async (_, at, answer, stays) => {
    // The answer is made at the write itself, since `drop` has to cut the link at that moment and
    // not earlier.
    takeFirmware(count => (count === at ? answer() : undefined))
    await connect({ ...current, processor: old.processor })
    open()
    expect(await update()).toBe('failed')
    expect(CurrentDeviceInfo.IsConnected).toBe(stays)
    expect(isFirmwareUpdating.read()).toBe(false)
    // A tester without the whole image must not be told to restart.
    expect(phone.ble.written(power)).toEqual([])
    run.dismiss()
    expect(run.state.read().run).toBe('ready')

    takeFirmware()
    if (!stays) await connect({ ...current, processor: old.processor })
    expect(await update()).toBe('succeeded')
    expect(Buffer.compare(tester.image, image)).toBe(0)
  })

  test('that asks for one chunk for ever does not keep its user', async () => {
    // The announcement is answered as usual; each chunk is followed by a request for chunk 5. The
    // tester is therefore never silent, and only the limit on one and the same chunk can end the
    // run.
    takeFirmware((_, target) => (target === chunk ? [askFor(5)] : undefined))
    await connect({ ...current, processor: old.processor })
    open()
    // Just below the 30 s for one chunk; the 3 s after it go beyond them.
    expect(await update(29_000)).toBe('sendingProcessor')
    await wait(3000)
    expect(run.state.read().run).toBe('failed')
  })

  test.each<[string, ScriptedAnswer, string]>([
    ['can still be reached', [1], 'succeeded'],
    ['is out of reach', 'silence', 'failed'],
  ])('that confirms nothing has the image if it %s', async (_, answer, outcome) => {
    // The last chunk gets no acknowledgement. After 10 s the charging state is asked for, and
    // whether that read is answered decides the outcome.
    takeFirmware(count => (count === 98 ? [] : undefined))
    phone.ble.respond(state, answer)
    await connect({ ...current, processor: old.processor })
    open()
    expect(await update()).toBe(outcome)
    expect(phone.ble.written(power)).toHaveLength(outcome === 'succeeded' ? 1 : 0)
  })

  // The first request comes within the 10 s of settling. The second comes just after them, while
  // the question for the charging state is still open; its failure must then no longer count.
  test.each([
    ['9 s later', 9000],
    ['while it is asked whether it is there', 10_001],
  ])('that wants the last chunk again %s gets it before it restarts', async (_, milliseconds) => {
    takeFirmware(count => {
      if (count !== 98) return undefined
      setTimeout(say, milliseconds, [askFor(97)])
      return []
    })
    // Keeps the question open long enough for the late request to fall into it.
    phone.ble.respond(state, 'silence')
    await connect({ ...current, processor: old.processor })
    open()
    expect(await update()).toBe('succeeded')
    const targets = phone.ble.calls.map(({ target }) => target)
    expect(targets.lastIndexOf(chunk)).toBeLessThan(targets.indexOf(power))
    // 97 chunks, and the last one once more.
    expect(phone.ble.written(chunk)).toHaveLength(98)
  })

  test('has not taken an image whose last chunk does not go out', async () => {
    await connect({ ...current, processor: old.processor })
    open()
    // Takes the place of the chunk handler from takeFirmware. The write of chunk 97 gets no
    // answer, so that chunk stays missing, and the silence after it counts as a failure and not as
    // an image taken.
    phone.ble.respond(`write ${chunk}`, bytes => {
      if (bytes[0] === 97) return 'silence'
      // It asks for the last two at once.
      if (bytes[0] === 95) say([askFor(96), askFor(97)])
      else if (bytes[0] !== 96) say(tester.answer(chunk, bytes))
      return undefined
    })
    expect(await update()).toBe('failed')
    expect(phone.ble.written(power)).toEqual([])
  })

  test('that refuses the announcement three times stays as it is, and can be tried again', async () => {
    await connect({ ...current, processor: old.processor })
    open()
    phone.ble.respond(`write ${announce}`, new Error('refused'))
    expect(await update()).toBe('ready')
    // As many attempts as an announcement gets. After the last one the run goes back to 'ready'
    // with a toast, not to 'failed'.
    expect(phone.ble.written(announce)).toHaveLength(3)
    expect(toasts).toEqual(['Error in FW update'])
    takeFirmware()
    expect(await update()).toBe('succeeded')
  })

  test('receives one image at a time, and no test of a series in between', async () => {
    await connect({ ...current, processor: old.processor })
    setAutomatedAutoTestInfo({ AutomatedAutoTestIsInProgress: true })
    open()
    run.press()
    await wait(500)
    expect(isFirmwareUpdating.read()).toBe(true)
    expect(AutomatedAutoTestInfo.AutomatedAutoTestIsInProgress).toBe(false)
    // update presses a second time. The flow takes a press only in 'ready', so no second
    // announcement follows.
    expect(await update()).toBe('succeeded')
    expect(phone.ble.written(announce)).toHaveLength(1)
  })
})

describe('the radio', () => {
  // The last column has the length of each announcement: 17 bytes for the processor, 1 for the
  // radio. Two entries mean that both parts were sent.
  test.each<[string, typeof old, boolean, number[]]>([
    ['alone', { ...current, radio: old.radio }, false, [1]],
    ['after the processor', old, false, [17, 1]],
    ['by force', current, true, [17, 1]],
  ])('is replaced: %s', async (_, versions, isForced, announcements) => {
    const percents: number[] = []
    // The link drops during the install, as the flow allows while the radio is being replaced:
    // 'lost' has no step there.
    phone.radioUpdate.work = async tell => {
      phone.ble.drop(id)
      tell(50)
      percents.push(run.state.read().percent)
    }
    await connect(versions)
    open(isForced)
    expect(await update()).toBe('succeeded')
    expect(phone.ble.written(announce).map(frame => frame!.length)).toEqual(announcements)
    expect(phone.radioUpdate.installed).toEqual([['AA:01', pack]])
    // With both parts due the radio has the second half of the progress, so its 50 % reads as 75.
    // Alone it has the whole, and 50 stays 50.
    expect([...percents, run.state.read().percent]).toEqual([announcements[1] ? 75 : 50, 100])
    // It restarts by itself.
    expect(phone.ble.written(power)).toEqual([])
    expect(CurrentDeviceInfo.IsConnected).toBe(false)
    expect(store.getState().bleConnectInfo.isDeviceDisconnect).toBe(false)
  })

  test.each<[string, () => unknown, string, boolean]>([
    [
      'does not ask for it',
      () => takeFirmware((n, at) => (n > 98 && at === announce ? [] : undefined)),
      'failed',
      true,
    ],
    [
      'is lost with half of it',
      () =>
        vi.spyOn(phone.radioUpdate, 'work').mockImplementationOnce(async () => {
          phone.ble.drop(id)
          throw new Error('DFU_FAILED')
        }),
      'failed',
      false,
    ],
    [
      'breaks off',
      () => vi.spyOn(phone.radioUpdate, 'work').mockRejectedValueOnce(new Error('DFU_ABORTED')),
      'failed',
      true,
    ],
    [
      'cannot be reached by the phone',
      () => Object.assign(phone.radioUpdate, { canStart: false }),
      'radioNotStarted',
      true,
    ],
  ])(
    'that %s is tried again, without the processor that has its image',
    async (_, upset, outcome, stays) => {
      // Runs after the setup, so it replaces the willing tester or the working install. In the
      // first case the writes up to 98 are the processor's, and write 99 is the announcement for
      // the radio, which stays unanswered.
      upset()
      await connect(old)
      open()
      expect(await update()).toBe(outcome)
      expect(CurrentDeviceInfo.IsConnected).toBe(stays)
      run.dismiss()

      takeFirmware()
      phone.radioUpdate.canStart = true
      phone.radioUpdate.work = async () => {}
      // One that was lost tells its versions anew.
      if (!stays) await connect({ ...old, processor: current.processor })
      expect(await update()).toBe('succeeded')
      // The last announcement is the single byte for the radio.
      expect(phone.ble.written(announce).at(-1)).toEqual([0])
      // Counted over both tries: the second has sent no chunk again.
      expect(phone.ble.written(chunk)).toHaveLength(97)
      expect(phone.radioUpdate.installed).toHaveLength(1)
    },
  )

  test('out of reach of a browser keeps the processor from half an update', async () => {
    phone = useMemoryPlatform({ radioUpdate: undefined }) as unknown as MemoryPlatform
    // The new platform has its own assets, so the images have to be shipped again.
    ship(() => image)
    await connect(old)
    open()
    // Asked for directly, as there is no screen here that would do it.
    await run.plan()
    expect(run.state.read().obstacle).toBe('needsAndroid')
    expect(await update()).toBe('failed')
    expect(phone.ble.calls.filter(({ operation }) => operation === 'write')).toEqual([])
  })
})

test.each<[string, typeof old, Partial<DeviceInfoModel>]>([
  ['a copper tester', { processor: '1.0.00', radio: '' }, copper],
  ['a fiber tester', { ...current, processor: old.processor }, {}],
])('%s receives nothing over a link that would cut it', async (_, versions, device) => {
  // A write spends 3 bytes of the packet size on its header. 185 leaves 182, too few for a chunk
  // frame of 214 or a piece of 240; the 247 further down leaves 244, enough for both.
  phone.ble.mtu = 185
  await connect(versions, device)
  open()
  expect(await update()).toBe('failed')
  // The size is checked before anything leaves, so not even an announcement is written.
  expect(phone.ble.calls.filter(({ operation }) => operation === 'write')).toEqual([])
  run.dismiss()
  phone.ble.mtu = 247
  expect(await update()).toBe('succeeded')
  expect(Buffer.compare(tester.image, image)).toBe(0)
})

describe('a copper tester', () => {
  const outdated = { processor: '1.0.00', radio: '' }

  test('receives its image byte by byte, and restarts by itself', async () => {
    ship(() => imageOf(81_920))
    await connect(outdated, copper)
    open()
    expect(await update()).toBe('succeeded')
    expect(Buffer.compare(tester.image, imageOf(81_920))).toBe(0)
    const pieces = phone.ble.written(copperData)
    // 81,920 bytes are 341 pieces of 240, which make 81,840, and a last one of 80.
    expect([pieces.length, pieces.at(-1)!.length]).toEqual([342, 80])
    // In this order the start, the end of the file and the finish.
    expect(phone.ble.written(copperCommand)).toEqual([
      [2, 7, 0, 0, 10],
      [6, 7, 0, 0, 0],
      [7, 7, 0, 0, 0],
    ])
    expect(phone.ble.written(power)).toEqual([])
    expect(CurrentDeviceInfo.IsConnected).toBe(false)
  })

  const { copperAnswer } = updateTargets
  const drop = () => {
    phone.ble.drop(id)
    return []
  }
  // The delay lets the write of the last command return first. The loss then meets the flow in
  // 'confirmingCopper', where it means silence; during the sending it would be a failure.
  const restart = () => {
    setTimeout(drop, 5)
    return []
  }
  // The last command stays unconfirmed, but the charging state can be read, which shows that the
  // tester has not restarted.
  const stayAsItIs = () => {
    phone.ble.respond(state, [1])
    return []
  }
  // The start, 84 pieces, and two commands at the end.
  test.each<[string, number, () => [string, number[]][], string, boolean]>([
    ['says nothing at the start', 1, () => [], 'failed', true],
    ['is not ready', 1, () => [[copperAnswer, [1]]], 'copperNotReady', true],
    ['is lost at 1 %', 2, drop, 'failed', false],
    ['is lost at 99 %', 85, drop, 'failed', false],
    ['does not confirm its restart', 87, () => [[copperAnswer, [3]]], 'copperUnconfirmed', true],
    ['says nothing at the end', 87, () => [], 'copperSilent', false],
    ['does not restart', 87, stayAsItIs, 'copperUnconfirmed', true],
    ['restarts without a word', 87, restart, 'copperSilent', false],
  ])('that %s can be tried again', async (_, at, answer, outcome, stays) => {
    // Write 1 is the start, 2 to 85 are the pieces, 86 ends the file and 87 is the finish, whose
    // confirmation decides the outcome.
    takeFirmware(count => (count === at ? answer() : undefined))
    await connect(outdated, copper)
    open()
    expect(await update()).toBe(outcome)
    expect(CurrentDeviceInfo.IsConnected).toBe(stays)
    run.dismiss()
    takeFirmware()
    if (!stays) await connect(outdated, copper)
    expect(await update()).toBe('succeeded')
    expect(Buffer.compare(tester.image, image)).toBe(0)
  })

  test('that answers before the phone has done writing is heard', async () => {
    await connect(outdated, copper)
    open()
    // Notifies within the write itself, without the 5 ms of `say`. The run hears it only because
    // it listens before it writes a command that is to be answered.
    phone.ble.respond(`write ${copperCommand}`, bytes => {
      for (const [, answer] of tester.answer(copperCommand, bytes)) {
        const [service = '', characteristic = ''] = copperAnswer.split('/')
        phone.ble.notify(service, characteristic, answer, id)
      }
      return undefined
    })
    expect(await update()).toBe('succeeded')
  })
})
