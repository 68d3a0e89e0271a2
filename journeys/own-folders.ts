import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach } from 'vitest'

// Set before the journey loads scripts/places.mjs, so its server and windows never meet those of another journey.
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
