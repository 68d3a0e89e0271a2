/*
 * Checks where the settings come from in an installed application and in a development run, using
 * real files in a temporary folder. The steps of the first test build on each other: the file is
 * missing at first, then valid, then wrong.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { DEFAULT_RUNTIME_CONFIG, loadRuntimeConfig } from './runtime-config.ts'

let folder: string
beforeAll(async () => (folder = await mkdtemp(join(tmpdir(), 'quorvel-'))))
afterAll(() => rm(folder, { recursive: true }))

it('reads the file, does without one, and names one that is wrong', async () => {
  const configPath = join(folder, 'desktop.json')
  // The environment holds an invalid address on purpose: outside development it must not be read,
  // or each load would fail.
  const load = (path = configPath) => loadRuntimeConfig({ isDev: false, env: { apiUrl: 'nowhere' }, configPath: path })

  expect(await load()).toEqual({ ok: true, config: DEFAULT_RUNTIME_CONFIG })
  // Some editors on Windows write a byte order mark.
  await writeFile(configPath, '\uFEFF{"schemaVersion": 1, "apiUrl": "https://team.example"}')
  expect(await load()).toMatchObject({ ok: true, config: { apiUrl: 'https://team.example' } })
  // Valid JSON, but not an object. The expected message names the file before the parser's own
  // complaint.
  await writeFile(configPath, '[]')
  expect(await load()).toEqual({
    ok: false,
    error: { message: `Invalid ${configPath}: Invalid desktop runtime config: expected a JSON object` },
  })
  // Only a missing file means "no settings". An unreadable one may contain another server's address, so it is an error.
  expect(await load(folder)).toMatchObject({ ok: false, error: { message: expect.stringContaining(folder) } })
})

it('takes a development run from its settings alone', async () => {
  // The message has no file name, because a development run reads no file.
  expect(await loadRuntimeConfig({ isDev: true, env: { apiUrl: 'nowhere' } })).toEqual({
    ok: false,
    error: { message: 'Invalid desktop runtime config: QUORVEL_DEV_API_URL must be a valid URL' },
  })
})
