import { spawn } from 'node:child_process'
import { mkdirSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { places } from '../scripts/places.mjs'

/**
 * Runs `npm start` for a person on a desktop, with an Electron that aborts as on Ubuntu 24.04. No server is needed for
 * its first window.
 */
async function start(environment: NodeJS.ProcessEnv) {
  // A build would replace the files that other journeys are using. So the existing one must look newer than all sources,
  // even if somebody edits a source file during the test.
  const built = join(places.build, 'main/index.js')
  const { atime, mtime } = statSync(built)
  const later = new Date(Date.now() + 600_000)
  utimesSync(built, later, later)
  onTestFinished(() => utimesSync(built, atime, mtime))

  const electron = join(places.data, 'electron')
  mkdirSync(electron, { recursive: true })
  const refusal =
    'FATAL:setuid_sandbox_host.cc The SUID sandbox helper binary was found, but is not configured correctly.'
  writeFileSync(join(electron, 'electron'), `#!/bin/sh\necho '${refusal}' >&2\nkill -ABRT $$\n`, { mode: 0o755 })
  const notRoot = ['--import', 'data:text/javascript,process.getuid=()=>1000']
  const script = join(places.root, 'scripts/start.mjs')
  const child = spawn(process.execPath, [...notRoot, script, '--server', 'http://127.0.0.1:9'], {
    stdio: ['ignore', 'pipe', 'pipe'],
    env: { ...process.env, DISPLAY: ':99', ELECTRON_OVERRIDE_DIST_PATH: electron, ...environment },
  })
  let output = ''
  child.stdout.on('data', (text) => (output += text))
  child.stderr.on('data', (text) => (output += text))
  const code = await new Promise<number | null>((resolve) => child.once('close', resolve))
  expect(output).toContain(refusal)
  expect(output).toContain(`sudo chown root:root '${electron}/chrome-sandbox'`)
  expect(output).toContain(`sudo chmod 4755 '${electron}/chrome-sandbox'`)
  return { code, output }
}

test('a system that refuses Electron’s sandbox is explained, and the window opens in an installed Chromium', async () => {
  const picture = join(places.data, 'window.png')
  const shown = await start({ DESKTOP_SHELL_HEADLESS: '1', QUORVEL_SCREENSHOT: picture })
  expect(shown).toMatchObject({
    code: 0,
    output: expect.stringContaining(`Saved what the first window shows in ${picture}`),
  })

  const { code, output } = await start({ CHROMIUM: '/missing/chromium' })
  expect(code).toBe(1)
  expect(output).not.toContain('Chromium')
})
