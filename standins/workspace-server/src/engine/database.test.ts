/*
 * Checks that opening a store narrows a database file that others could read to its owner, and
 * that the files SQLite adds beside it get the same mode.
 */
import { mkdtempSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it, onTestFinished } from 'vitest'
import { openStore } from './store.ts'

// Windows has no such permissions.
it.skipIf(process.platform === 'win32')('lets no other user read the data, also that of an earlier version', () => {
  const folder = mkdtempSync(join(tmpdir(), 'workspace-data-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const file = join(folder, 'workspace.db')
  writeFileSync(file, '', { mode: 0o644 })
  const store = openStore({ file })
  // Read before the store closes, because SQLite normally deletes the `-wal` and `-shm` files with
  // the last connection.
  const modes = readdirSync(folder).map((name) => [name, (statSync(join(folder, name)).mode & 0o777).toString(8)])
  store.close()
  expect(modes).toEqual([
    ['workspace.db', '600'],
    ['workspace.db-shm', '600'],
    ['workspace.db-wal', '600'],
  ])
})
