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
  const statements = [{ sql: insert, parameters: ['Attic', null] }, { sql: 'INSERT INTO Nowhere' }]
  await expect(database.runAll(statements)).rejects.toThrow()
  expect(await database.run({ sql: 'SELECT * FROM ProjectRole' })).toMatchObject({
    rows: [{ Project: 'Uplink', Role: 'Owner' }],
    rowsAffected: 0,
  })
})
