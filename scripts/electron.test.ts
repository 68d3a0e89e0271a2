import { execFile } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { expect, it, onTestFinished } from 'vitest'
import { explainAbort, reasonAgainstElectron } from './electron.mjs'

const display = { DISPLAY: ':0' }

it.each([
  { on: 'a desktop', platform: 'linux', userId: 1000, environment: display, reason: undefined },
  { on: 'Wayland', platform: 'linux', userId: 1000, environment: { WAYLAND_DISPLAY: 'w' }, reason: undefined },
  { on: 'Windows', platform: 'win32', userId: undefined, environment: {}, reason: undefined },
  { on: 'a server', platform: 'linux', userId: 1000, environment: {}, reason: 'no display' },
  { on: 'a container', platform: 'linux', userId: 0, environment: display, reason: 'root' },
  { on: 'a desktop', screenshot: 'a.png', platform: 'linux', userId: 1000, environment: display, reason: 'screenshot' },
] as const)('on $on: $reason speaks against Electron', ({ screenshot, reason, ...system }) => {
  const given = reasonAgainstElectron({ screenshot }, system)
  expect(given === undefined).toBe(reason === undefined)
  expect(given ?? '').toContain(reason ?? '')
})

/**
 * Runs the installer against a server on this machine. Returns what it prints before it fails. `limit` is the number of
 * milliseconds without data after which a download has stalled.
 */
async function install(limit: number, answer: (response: ServerResponse) => void) {
  const server = createServer((_request, response) => answer(response))
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const cache = mkdtempSync(join(tmpdir(), 'electron-cache-'))
  onTestFinished(() => {
    server.closeAllConnections()
    server.close()
    rmSync(cache, { recursive: true })
  })
  const { port } = server.address() as AddressInfo
  const env = { ...process.env, ELECTRON_MIRROR: `http://127.0.0.1:${port}/`, electron_config_cache: cache }
  const installer = join(import.meta.dirname, 'install-electron.mjs')
  const run = promisify(execFile)(process.execPath, [installer, String(limit)], { env })
  return run.then(
    () => 'installed',
    (error: { stderr: string }) => error.stderr,
  )
}

it('ends a download that has stalled, but not a slow one', async () => {
  const stalled = install(1000, (response) => response.write('some bytes'))
  const slow = install(4000, (response) => {
    let parts = 0
    const timer = setInterval(() => {
      response.write('some bytes')
      if ((parts += 1) < 15) return
      clearInterval(timer)
      response.end()
    }, 300)
  })
  expect(await stalled).toContain('nothing arrived for 1 seconds')
  // It was downloaded completely. These bytes aren't Electron, so the installer refuses them.
  expect(await slow).toContain('checksum')
})

it('says which commands allow the sandbox, if that was the reason', () => {
  const refusal = 'The SUID sandbox helper binary was found, but is not configured correctly.'
  expect(explainAbort('/a b/electron', refusal)).toContain("sudo chmod 4755 '/a b/chrome-sandbox'")
  expect(explainAbort('/a b/electron', 'libnss3.so: cannot open shared object file')).not.toContain('sudo')
})
