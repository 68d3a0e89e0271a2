import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { startDemonstrationServer } from '../../scripts/demonstration-server.mjs'
import { places } from '../../scripts/places.mjs'
import { watchJourney } from './evidence.ts'
import { until } from './until.ts'

export interface Server {
  url: string
  wsUrl: string
  appUrl: string
  /** A session token of the demonstration's first user. */
  token: string
  data: string
  /** The output so far, including the codes that would be sent by email. */
  log(): string
  stop(): Promise<void>
}

let last = 0

/** Starts the practice server with demonstration data on its own port. It stops when the test ends. */
export async function startServer({ variant = 'demo', data = '' } = {}): Promise<Server> {
  const folder = data || join(places.data, `server-${++last}`)
  const { server: child, note } = startDemonstrationServer(folder, { variant, stdio: ['ignore', 'pipe', 'pipe'] })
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
      return JSON.parse(readFileSync(note, 'utf8')) as Omit<Server, 'data' | 'log' | 'stop'>
    } catch {
      return undefined // the file doesn't exist yet
    }
  })
  return { ...address, data: folder, log: () => log, stop }
}
