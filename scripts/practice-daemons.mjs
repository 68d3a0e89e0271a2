import { spawnSync } from 'node:child_process'
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { places } from './places.mjs'

const staged = join(places.root, 'apps/desktop/resources/bin', process.platform === 'win32' ? 'quorvel.exe' : 'quorvel')

/**
 * Puts the host's command-line tool and speech engine where the application looks for them. Without the real tool it is the
 * practice one.
 * @param {(folder: string) => number} newestIn
 */
export async function stageTools(newestIn) {
  // Not at the top: this file is loaded before the packages of a fresh clone are installed.
  const { isPracticeTool } = await import('@quorvel/command-line-tool/build.mjs')
  /** @param {string} name @param {Record<string, string>} [environment] */
  const run = (name, environment) =>
    spawnSync(process.execPath, [join(places.root, 'apps/desktop/scripts', name)], {
      cwd: join(places.root, 'apps/desktop'),
      env: { ...process.env, ...environment },
      stdio: ['ignore', 'ignore', 'inherit'],
    })
  if (!existsSync(join(places.root, 'apps/desktop/resources/voice-engine'))) run('bundle-voice-engine.mjs')
  if (existsSync(staged) && !isPracticeTool(staged)) return
  const sources = ['standins/command-line-tool', 'packages/core/src/daemon'].map((folder) =>
    newestIn(join(places.root, folder)),
  )
  if (existsSync(staged) && statSync(staged).mtimeMs > Math.max(...sources)) return
  run('bundle-cli.mjs', existsSync(join(places.root, 'server/cmd')) ? {} : { QUORVEL_PRACTICE_TOOL: '1' })
}

/**
 * Ends the daemons below a folder. They outlive the application, and would go on for ever after a test or a demonstration.
 * @param {string} home
 */
export async function stopDaemons(home) {
  const profiles = join(home, 'profiles')
  if (!existsSync(profiles)) return
  for (const name of readdirSync(profiles)) {
    try {
      const { port, pid } = JSON.parse(readFileSync(join(profiles, name, 'daemon-port.json'), 'utf8'))
      // The process id alone may belong to something else by now.
      const answer = await fetch(`http://127.0.0.1:${port}/health`, { signal: AbortSignal.timeout(2000) })
      const health = await answer.json()
      if (health.pid === pid && health.profile === name) process.kill(pid, 'SIGTERM')
    } catch {
      // No daemon there.
    }
  }
}
