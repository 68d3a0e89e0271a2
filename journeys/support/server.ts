import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { startDemonstrationServer } from '../../scripts/demonstration-server.mjs'
import { places } from '../../scripts/places.mjs'
import { watchJourney } from './evidence.ts'
import { until } from './until.ts'

export interface Server {
  url: string
  wsUrl: string
  /** A session token of the demonstration's first user. */
  token: string
  /** Returns the sign-in code that the server would have sent by email. */
  codeMailedTo(email: string): Promise<string>
  stop(): Promise<void>
  /** Starts a stopped server again, with the same address and data. */
  startAgain(): Promise<Server>
}

let last = 0

/** Starts the practice server with demonstration data on its own port. It stops when the test ends. */
export async function startServer({ variant = 'demo', data = '' } = {}): Promise<Server> {
  const folder = data || join(places.data, `server-${++last}`)
  const { server: child, note } = await startDemonstrationServer(folder, { variant, stdio: ['ignore', 'pipe', 'pipe'] })
  let log = ''
  child.stdout?.on('data', (text) => (log += text))
  child.stderr?.on('data', (text) => (log += text))
  const ended = new Promise<void>((resolve) => child.once('exit', () => resolve()))
  const stop = async () => {
    child.kill('SIGTERM')
    const late = setTimeout(() => child.kill('SIGKILL'), 3000)
    await ended
    clearTimeout(late)
  }
  watchJourney({ stop, saveEvidence: async (evidence) => writeFileSync(join(evidence, 'server.log'), log) })

  const address = await until('the workspace server', () => {
    if (child.exitCode !== null) throw new Error(`The workspace server did not start. Its log:\n${log}`)
    try {
      return JSON.parse(readFileSync(note, 'utf8')) as Pick<Server, 'url' | 'wsUrl' | 'token'>
    } catch {
      return undefined // the file doesn't exist yet
    }
  })
  return {
    ...address,
    codeMailedTo: (email) =>
      until(`the code for ${email}`, () => log.split(`${email}: your sign-in code is `).at(1)?.slice(0, 6)),
    stop,
    startAgain: () => startServer({ variant, data: folder }),
  }
}
