import { execFileSync } from 'node:child_process'
import { mkdir, mkdtemp, rm, symlink, writeFile } from 'node:fs/promises'
import { constants } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { validateLocalDirectory } from './local-directory.ts'

let folder: string
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'quorvel-'))
  await mkdir(join(folder, 'repository/inside'), { recursive: true })
  await writeFile(join(folder, 'file'), '')
  await symlink(join(folder, 'repository'), join(folder, 'link'))
  execFileSync('git', ['init', '-q', join(folder, 'repository')])
})
afterAll(() => rm(folder, { recursive: true }))

it.each([
  ['.', { ok: true, is_git_repo: false }],
  ['repository/inside', { ok: true, is_git_repo: true }],
  ['link', { ok: true, is_git_repo: true }],
  ['missing', { ok: false, reason: 'not_found' }],
  ['file', { ok: false, reason: 'not_a_directory' }],
  ['file/below', { ok: false, reason: 'error', error: expect.stringContaining('ENOTDIR') }],
])('checks %s', async (path, result) => {
  expect(await validateLocalDirectory(join(folder, path))).toEqual(result)
})

it('takes whole paths only', async () => {
  const wrong = { ok: false, reason: 'not_absolute' }
  expect(await Promise.all([undefined, '', 'src'].map((path) => validateLocalDirectory(path)))).toEqual([
    wrong,
    wrong,
    wrong,
  ])
  await expect(validateLocalDirectory(5)).rejects.toThrow(TypeError)
})

it.each([
  [constants.R_OK, 'not_readable'],
  [constants.W_OK, 'not_writable'],
])('says what the client may not do', async (refused, reason) => {
  // Tests often run as root, who can access every folder, so the access check is simulated.
  const may = (_path: unknown, mode?: number) =>
    mode === refused ? Promise.reject(new Error('EACCES')) : Promise.resolve()
  expect(await validateLocalDirectory(folder, may)).toEqual({ ok: false, reason })
})
