/*
 * Exercises the in-memory platform from the outside: single device facts overridden, a database
 * filled from a shipped file, and a sign-in and a probe steered by hand. The first test makes its
 * platform the running one; the others keep theirs to themselves.
 */
import { expect, test } from 'vitest'
import { platform } from '../platform'
import { createMemoryPlatform, useMemoryPlatform } from './memory'

test('a fresh platform is running, with single facts of the device changed', () => {
  const memory = useMemoryPlatform({ device: { packageId: 'app.other' } })
  expect(platform).toBe(memory)
  expect(platform.device).toMatchObject({ packageId: 'app.other', locale: 'en-US' })
})

test('the database is a real one, made from the shipped file', async () => {
  const { database } = createMemoryPlatform()
  await expect(database.run({ sql: 'SELECT 1' })).rejects.toThrow('not open')
  await database.open('a.db', 'fiberTesterDB.db')
  const insert = 'INSERT INTO ProjectRole VALUES (?, ?)'
  expect(await database.run({ sql: insert, parameters: ['Uplink', 'Owner'] })).toMatchObject({
    rowsAffected: 1,
    insertId: 1,
  })
  // The second statement fails for want of its table. The select below then finds Uplink alone, so
  // the Attic row was undone with it.
  const statements = [{ sql: insert, parameters: ['Attic', null] }, { sql: 'INSERT INTO Nowhere' }]
  await expect(database.runAll(statements)).rejects.toThrow()
  expect(await database.run({ sql: 'SELECT * FROM ProjectRole' })).toMatchObject({
    rows: [{ Project: 'Uplink', Role: 'Owner' }],
    rowsAffected: 0,
  })
})

test('users sign in, and probes see, as a test says', async () => {
  const { signIn, probe } = createMemoryPlatform()
  const ending = new AbortController()
  signIn.provider = page => `${signIn.returnAddress}?state=${page.searchParams.get('state')}`
  const back = await signIn.open('https://login.example/?state=7', ending.signal)
  expect(back).toBe(`${signIn.returnAddress}?state=7`)

  const video = await probe.watch('http://probe.example', ending.signal)
  const seen: unknown[] = []
  video.onPicture(() => seen.push(video.picture))
  const picture = Uint8Array.of(1)
  probe.show(picture)
  // Ending the signal calls the picture listener once more, when the video has no picture left:
  // hence the `undefined` after the one picture in `seen`.
  ending.abort()
  expect(seen).toEqual([picture, undefined])
  expect(probe.watched).toBeUndefined()
})
