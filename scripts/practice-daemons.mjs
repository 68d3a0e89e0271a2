import { spawnSync } from 'node:child_process'
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { places } from './places.mjs'

const staged = join(places.root, 'apps/desktop/resources/bin', process.platform === 'win32' ? 'quorvel.exe' : 'quorvel')

/**
 * Copies the command-line tool and the speech engine for this system to where the application expects them. Uses the
 * practice tool if the real one is missing.
 * @param {(folder: string) => number} newestIn
 */
export async function stageTools(newestIn) {
  // Imported here, because this file is loaded before the packages of a fresh clone are installed.
  const { isPracticeTool } = await import('@quorvel/command-line-tool/build.mjs')
  /** @param {string} name @param {Record<string, string>} [environment] */
  const run = (name, environment) =>
    spawnSync(process.execPath, [join(places.root, 'apps/desktop/scripts', name)], {
      cwd: join(places.root, 'apps/desktop'),
      env: { ...process.env, ...environment },
      stdio: ['ignore', 'ignore', 'inherit'],
    })
  const engine = join(places.root, 'apps/desktop/resources/voice-engine')
  // The lock file is newer after an upgrade of the engine's package, whose version the staged files must have.
  const lockedAt = statSync(join(places.root, 'package-lock.json')).mtimeMs
  if (!existsSync(engine) || statSync(engine).mtimeMs < lockedAt) run('bundle-voice-engine.mjs')
  if (existsSync(staged) && !isPracticeTool(staged)) return
  const sources = ['standins/command-line-tool', 'packages/core/src/daemon'].map((folder) =>
    newestIn(join(places.root, folder)),
  )
  if (existsSync(staged) && statSync(staged).mtimeMs > Math.max(...sources)) return
  run('bundle-cli.mjs', existsSync(join(places.root, 'server/cmd')) ? {} : { QUORVEL_PRACTICE_TOOL: '1' })
}

/**
 * Stops the daemons whose files are in a folder. They keep running after the application has quit, and nothing else
 * would stop them.
 * @param {string} home
 */
export async function stopDaemons(home) {
  const profiles = join(home, 'profiles')
  if (!existsSync(profiles)) return
  for (const name of readdirSync(profiles)) {
    try {
      const { port, pid } = JSON.parse(readFileSync(join(profiles, name, 'daemon-port.json'), 'utf8'))
      // Another process may have got the same id, so the health endpoint confirms it.
      const answer = await fetch(`http://127.0.0.1:${port}/health`, { signal: AbortSignal.timeout(2000) })
      const health = await answer.json()
      if (health.pid !== pid || health.profile !== name) continue
      process.kill(pid, 'SIGTERM')
      // Wait until it has exited, because it still writes to its folder, which a journey deletes next.
      for (let tries = 0; tries < 100; tries += 1) {
        await wait(50)
        process.kill(pid, 0) // throws once the process is gone
      }
    } catch {
      // No daemon is running there any more.
    }
  }
}
