/*
 * Reads and writes files of the first daemon profile in a home folder, and asks the running daemon
 * for its health. The folder is looked up again on every call, so the object can be created before
 * the profile exists.
 */
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** Returns the daemon profile in a home folder, as the tool and the application store it. */
export function profileOf(home: string) {
  const profiles = join(home, '.quorvel/profiles')
  const folder = () => join(profiles, existsSync(profiles) ? (readdirSync(profiles)[0] ?? '') : '')
  // A missing file reads as an empty string, which makes `pid()` 0 and `token()` undefined.
  const read = (name: string) => (existsSync(join(folder(), name)) ? readFileSync(join(folder(), name), 'utf8') : '')
  return {
    read,
    write: (name: string, text: string) => writeFileSync(join(folder(), name), text),
    pid: () => Number(read('daemon.pid')),
    token: () => (JSON.parse(read('config.json') || '{}') as { token?: string }).token,
    async health() {
      // Without a port file `JSON.parse('')` throws, so "not started yet" also ends as undefined.
      try {
        const { port } = JSON.parse(read('daemon-port.json')) as { port: number }
        return (await (await fetch(`http://127.0.0.1:${port}/health`)).json()) as Record<string, unknown>
      } catch {
        return undefined
      }
    },
  }
}
