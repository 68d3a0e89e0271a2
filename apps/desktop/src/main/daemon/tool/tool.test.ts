/*
 * Runs the installer, the search for the tool, the PATH filter and the program runner against real
 * files and child processes. Every test gets its own temporary folder, in which small shell
 * scripts written by `putTool` act as the command-line tool. The network is replaced by a
 * `request` function passed to the installer. The search tests start from `sources`, which
 * describes a machine without any tool, and then add tools one by one.
 */
import { execFileSync } from 'node:child_process'
import { chmodSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { messageOf } from '@quorvel/core/lib/message-of.ts'
import { runProgram } from '../../run-program.ts'
import { withoutScriptBins } from './child-environment.ts'
import { sha256OfFile } from '../../sha256-of-file.ts'
import { createToolInstall, parseChecksums, selectPlatformReleaseAssetName } from './install.ts'
import { createToolResolution, type ToolSources } from './resolution.ts'

/**
 * Read once, before `beforeEach` points TMPDIR into a test's own folder. A later call could return
 * a folder that `afterEach` has already removed.
 */
const temporary = tmpdir()
let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(temporary, 'quorvel-tool-'))
  // The installer creates its work folders in TMPDIR, so tests can check that it leaves none behind.
  vi.stubEnv('TMPDIR', join(folder, 'tmp'))
  // `mkdtemp` doesn't create missing parents, so TMPDIR has to exist before an installer runs.
  mkdirSync(join(folder, 'tmp'))
  for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockImplementation(() => {})
})
afterEach(() => rmSync(folder, { recursive: true, force: true }))

/** Creates an executable that prints this version. */
function putTool(path: string, version: string): string {
  mkdirSync(join(path, '..'), { recursive: true })
  // The script ignores its arguments, so it also answers `version --output json`. An empty version
  // gives `{"version":""}`, which `probeCliBinary` rejects; that makes a broken tool.
  writeFileSync(path, `#!/bin/sh\necho '{"version":"${version}"}'\n`)
  chmodSync(path, 0o755)
  return path
}

// `found` is either the chosen name or a part of the error message. A name with a version wins
// over the one without, but two versions are ambiguous. In the fourth case one name has the wrong
// architecture and the other the wrong archive type.
it.each([
  {
    names: ['quorvel-cli-1.0-linux-amd64.tar.gz', 'quorvel_linux_amd64.tar.gz'],
    found: 'quorvel-cli-1.0-linux-amd64.tar.gz',
  },
  { names: ['quorvel_linux_amd64.tar.gz'], found: 'quorvel_linux_amd64.tar.gz' },
  { names: ['quorvel-cli-1-linux-amd64.tar.gz', 'quorvel-cli-2-linux-amd64.tar.gz'], found: 'multiple release assets' },
  { names: ['quorvel-cli-1-linux-arm64.tar.gz', 'quorvel-cli-1-linux-amd64.zip'], found: 'no release asset found' },
  { names: ['quorvel-cli-/../x-linux-amd64.tar.gz'], found: 'no release asset found' },
])('picks from $names', async ({ names, found }) => {
  // Being async, this turns a synchronous throw into a rejection, so that `catch` can reduce both
  // outcomes to one string.
  const pick = async () => selectPlatformReleaseAssetName(names, 'linux', 'x64')
  expect(await pick().catch(messageOf)).toContain(found)
  expect(() => selectPlatformReleaseAssetName(names, 'linux', 'ia32')).toThrow('unsupported platform')
})

it('reads digests as checksum tools write them, and nothing else', () => {
  const digest = 'A'.repeat(64)
  // Only the first two lines count: the tab, the asterisk and the carriage return are dropped, and
  // the digest becomes lower case. A digest of 65 digits, a name of several words, an empty line
  // and a remark are skipped.
  const text = [`${digest}  one`, `${digest}\t*two\r`, `${digest}0 three`, `${digest} four words`, '', '# five']
  expect([...parseChecksums(text.join('\n'))]).toEqual([
    ['one', 'a'.repeat(64)],
    ['two', 'a'.repeat(64)],
  ])
})

it.each([
  { when: 'all is well', error: undefined },
  { when: 'the digest is wrong', spoil: { digest: '0'.repeat(64) }, error: 'checksum mismatch' },
  { when: 'the download breaks off', spoil: { breaksOff: true }, error: 'broken' },
  { when: 'the server has no archive', spoil: { status: 404 }, error: 'download failed: 404' },
  { when: 'the archive holds something else', spoil: { inside: 'other' }, error: 'did not contain quorvel' },
])('installs the tool only when $when', async ({ spoil = {}, error }) => {
  const {
    digest,
    breaksOff,
    status,
    inside = 'quorvel',
  } = spoil as {
    digest?: string
    breaksOff?: boolean
    status?: number
    inside?: string
  }
  const asset = 'quorvel-cli-1.3.0-linux-amd64.tar.gz'
  putTool(join(folder, 'release', inside), '1.3.0')
  // With `-C` the program lies at the top of the archive under the name `inside`.
  execFileSync('tar', ['-czf', join(folder, asset), '-C', join(folder, 'release'), inside])
  const expected = digest ?? (await sha256OfFile(join(folder, asset)))
  // An older tool is already in place, so a failed install can be seen to leave it untouched.
  const managedCliPath = putTool(join(folder, 'data/bin/quorvel'), 'old')
  const { ensureManagedCli } = createToolInstall({
    platform: 'linux',
    arch: 'x64',
    run: runProgram,
    managedCliPath,
    async request(address) {
      if (address.endsWith('checksums.txt')) return new Response(`${expected}  ${asset}\n`)
      if (status) return new Response('', { status })
      if (!breaksOff) return new Response(readFileSync(join(folder, asset)))
      // The response starts normally and fails only when its body is read, unlike the 404 case,
      // which fails by its status.
      return new Response(new ReadableStream({ pull: (stream) => stream.error(new Error('broken')) }))
    },
  })
  expect(await ensureManagedCli()).toBe(managedCliPath) // already installed, so nothing is downloaded
  const outcome = await ensureManagedCli({ forceInstall: true }).catch(messageOf)
  expect(outcome).toContain(error ?? managedCliPath)
  expect(readFileSync(managedCliPath, 'utf8')).toContain(error ? 'old' : '1.3.0')
  // Holds for success and failure alike: the work folders are removed either way.
  expect(readdirSync(join(folder, 'tmp'))).toEqual([])
})

it('never runs two installs side by side', async () => {
  const request = vi.fn(async () => new Response('', { status: 503 }))
  const managedCliPath = join(folder, 'data/bin/quorvel')
  const tool = createToolInstall({ platform: 'linux', arch: 'x64', run: runProgram, managedCliPath, request })
  const install = () => tool.ensureManagedCli().catch(messageOf)
  // Both calls start before either has settled, so they share one request and the same failure.
  expect(await Promise.all([install(), install()])).toEqual(Array(2).fill(expect.stringContaining('503')))
  expect(request).toHaveBeenCalledOnce()
  // A failure isn't remembered: the next call after it sends a second request.
  await install()
  expect(request).toHaveBeenCalledTimes(2)
})

/**
 * By default no tool exists and installing fails. The folders are only named here; `putTool`
 * creates them when a test needs one.
 */
function sources(change: Partial<ToolSources> = {}): ToolSources {
  return {
    platform: 'linux',
    run: runProgram,
    bundledCliPath: join(folder, 'bundled/quorvel'),
    managedCliPath: join(folder, 'managed/quorvel'),
    ensureManagedCli: vi.fn(() => Promise.reject(new Error('offline'))),
    searchPath: async () => join(folder, 'path'),
    isQuitting: () => false,
    ...change,
  }
}

// Each step adds a tool that ranks above those before it: 4 is on PATH, 3 is managed, 1 is
// bundled. Every check creates a new resolution, because an existing one would repeat its cached
// result.
it('prefers the shipped tool, then its own copy, then a new one, then the person’s', async () => {
  const places = sources()
  putTool(join(folder, 'path/quorvel'), '4')
  expect(await createToolResolution(places).getCliBinaryVersion()).toBe('4')
  const ensureManagedCli = vi.fn(async () => putTool(places.managedCliPath, '3'))
  expect(await createToolResolution({ ...places, ensureManagedCli }).getCliBinaryVersion()).toBe('3')
  expect(ensureManagedCli).toHaveBeenLastCalledWith({ forceInstall: false })
  // Installing fails in `places` itself, so this 3 comes from the file that the previous step left
  // on disk.
  expect(await createToolResolution(places).getCliBinaryVersion()).toBe('3')
  putTool(places.managedCliPath, '') // a broken tool is replaced
  await createToolResolution({ ...places, ensureManagedCli }).resolveCliBinary()
  // The flag follows from the file's existence: the broken copy is still there, whereas nothing
  // was there at the first install.
  expect(ensureManagedCli).toHaveBeenLastCalledWith({ forceInstall: true })
  putTool(places.bundledCliPath, '1')
  expect(await createToolResolution(places).getCliBinaryVersion()).toBe('1')
})

it('searches once for all callers, remembers a failure until it is told to forget, and not at all while quitting', async () => {
  const places = sources()
  const tool = createToolResolution(places)
  expect(await Promise.all([tool.resolveCliBinary(), tool.resolveCliBinary()])).toEqual([undefined, undefined])
  expect(await tool.resolveCliBinary()).toBeUndefined()
  expect(places.ensureManagedCli).toHaveBeenCalledOnce()
  putTool(places.bundledCliPath, '1')
  // The shipped tool exists by now, but the failed search is cached as null, which counts as a
  // finished search.
  expect(await tool.resolveCliBinary()).toBeUndefined()
  tool.forget()
  expect(await tool.resolveCliBinary()).toBe(places.bundledCliPath)
  // While quitting, only a cached result is returned. This new resolution has none, so it finds
  // nothing although the shipped tool is there.
  expect(await createToolResolution({ ...places, isQuitting: () => true }).resolveCliBinary()).toBeUndefined()
})

it('keeps the project’s own scripts off the daemon’s search path', () => {
  // The folders of `/a/b` and `/a` go because they lie above `/a/b/c`, and so does `node-gyp-bin`.
  // `/other` isn't above it and stays.
  const path = '/a/b/node_modules/.bin:/a/node_modules/.bin:/usr/bin:/x/node-gyp-bin:/other/node_modules/.bin'
  expect(withoutScriptBins(path, '/a/b/c', ':')).toBe('/usr/bin:/other/node_modules/.bin')
})

it('says why a program failed, and does not wait for what it leaves running', async () => {
  await expect(runProgram('sh', ['-c', 'echo no luck >&2; exit 3'])).rejects.toThrow(
    /^Command failed: sh -c .*\nno luck$/,
  )
  await expect(runProgram('sleep', ['5'], { timeLimit: 50 })).rejects.toThrow('no answer within')
  await expect(runProgram('yes', [], { outputLimit: 1000 })).rejects.toThrow('too much output')
  await expect(runProgram('/no/such/program', [])).rejects.toThrow('ENOENT')
  const started = Date.now()
  // The background `sleep` inherits the output pipe and holds it open for 4 seconds. Finishing in
  // under 3.5 shows that the result doesn't wait for the pipe to close.
  expect(await runProgram('sh', ['-c', 'sleep 4 & echo done'])).toBe('done\n')
  expect(Date.now() - started).toBeLessThan(3500)
})
