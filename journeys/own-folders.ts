import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach } from 'vitest'

// Must be set before the journey imports scripts/places.mjs, so that each journey gets its own folders.
const folder = mkdtempSync(join(tmpdir(), 'quorvel-journey-'))
process.env['QUORVEL_STATE'] = folder

let failed = false
afterEach(({ task }) => {
  failed ||= task.result?.state === 'fail'
})
afterAll(() => {
  if (failed) console.error(`Profile and data of the failed journey are kept in ${folder}`)
  else rmSync(folder, { recursive: true, force: true })
})
