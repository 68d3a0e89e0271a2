/*
 * Checks the helpers that prepare the process: its PATH, command-line switches, development log
 * and the mapping from page addresses to files. Most cases pass in a small fake; the login shell
 * case runs a real script and changes the real environment, so it cleans up after itself.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Writable } from 'node:stream'
import { expect, it, onTestFinished, vi } from 'vitest'
import { adoptLoginShellPath, appendMissingPathDirs } from './child-process-path.ts'
import { configureLinuxFileDialogs } from './linux-file-dialogs.ts'
import { fileFor } from './page-files.ts'
import { refuseRemoteDebugging } from './remote-debugging.ts'
import { createBestEffortDevLog } from './standard-streams.ts'

// An empty entry is dropped and a directory already listed is not added again, but duplicates that
// were there before stay, as with "/bin:/bin".
it.each([
  ['/usr/bin::/bin', '/usr/bin:/bin:/opt/homebrew/bin:/usr/local/bin'],
  ['/usr/local/bin:/bin:/bin', '/usr/local/bin:/bin:/bin:/opt/homebrew/bin'],
  ['', '/opt/homebrew/bin:/usr/local/bin'],
])('the PATH "%s" becomes "%s"', (path, whole) =>
  expect(appendMissingPathDirs(path, ['/opt/homebrew/bin', '/usr/local/bin'])).toBe(whole),
)

it.skipIf(process.platform === 'win32')(
  'takes the PATH of a login shell whose start-up file leaves a process running',
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'quorvel-shell-'))
    const shell = join(folder, 'shell')
    const started = join(folder, 'started')
    onTestFinished(() => {
      // The script wrote the number of its background process here. Without this, the sleep would
      // outlive the test by up to a minute.
      process.kill(Number(readFileSync(started, 'utf8')))
      rmSync(folder, { recursive: true })
      vi.unstubAllEnvs()
    })
    // The background sleep inherits the shell's output and holds it open, so waiting for that
    // output to close would take 60 seconds. The script evaluates its second argument, which means
    // the command must come after a single flag.
    writeFileSync(shell, `#!/bin/sh\nsleep 60 &\necho $! > ${started}\nPATH=/own:$PATH\neval "$2"`, { mode: 0o755 })
    vi.stubEnv('SHELL', shell)
    // Stubbing PATH with its own value lets the clean-up restore it after the call has replaced
    // it.
    vi.stubEnv('PATH', process.env['PATH'])
    await adoptLoginShellPath()
    expect(process.env['PATH']).toMatch(/^\/own:/)
  },
)

it.each([
  { platform: 'linux', given: [], appended: ['xdg-portal-required-version=3'] },
  { platform: 'linux', given: ['xdg-portal-required-version'], appended: [] },
  { platform: 'darwin', given: [], appended: [] },
] as const)('file dialogs on $platform with $given', ({ platform, given, appended }) => {
  const switches: string[] = []
  const commandLine = {
    hasSwitch: (name: string) => given.some((known) => known === name),
    appendSwitch: (name: string, value?: string) => void switches.push(`${name}=${value}`),
  }
  configureLinuxFileDialogs(commandLine, platform)
  expect(switches).toEqual(appended)
})

it('lets no other program control the pages', () => {
  const switches = new Set(['remote-debugging-port', 'remote-debugging-pipe', 'lang'])
  refuseRemoteDebugging({ removeSwitch: (name) => void switches.delete(name) })
  expect([...switches]).toEqual(['lang'])
})

it('logs for as long as somebody reads', async () => {
  const lines: string[] = []
  const sink = new Writable({
    write(line, _encoding, done) {
      lines.push(String(line))
      done()
    },
  })
  const log = createBestEffortDevLog(sink)
  log('info', 'a', 2)
  const closed = new Promise((resolve) => sink.once('close', resolve))
  sink.destroy(new Error('EPIPE')) // without a listener, this error would end the process
  await closed
  // Writing to the closed stream must neither throw nor add a line.
  log('info', 'b')
  expect(lines).toEqual(['[renderer info] a 2\n'])
})

// URL parsing resolves a plain "..", so that path stays below the folder. An encoded slash
// survives parsing and becomes a separator only when decoded, so that address gets no file, and
// neither does a malformed escape.
it.each([
  ['app://quorvel/index.html', join('/pages/index.html')],
  ['app://quorvel/assets/a%20b.js?x=1', join('/pages/assets/a b.js')],
  ['app://quorvel/../../etc/passwd', join('/pages/etc/passwd')],
  ['app://quorvel/..%2f..%2fetc/passwd', undefined],
  ['app://quorvel/%E0%A4%A', undefined],
])('serves %s from %s', (address, file) => expect(fileFor(address, '/pages')).toBe(file))
