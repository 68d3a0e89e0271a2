import { randomInt } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { join } from 'node:path'
import { parseArgs } from 'node:util'
import { places } from '../../../scripts/places.mjs'
import { OtherLayout } from './engine/store.ts'
import { isVariant, variantNames } from './seed/seed.ts'
import { startServer } from './server.ts'
import { startStorm } from './testing/storm.ts'

const { values } = parseArgs({
  options: {
    data: { type: 'string', default: places.data },
    fresh: { type: 'boolean', default: false },
    variant: { type: 'string', default: 'demo' },
    port: { type: 'string', default: '0' },
    /** Changes this number of issues per second, for load tests. */
    storm: { type: 'string' },
  },
})
const { data, variant } = values
if (!isVariant(variant)) throw new Error(`There is no variant "${variant}": choose ${variantNames.join(', ')}`)

mkdirSync(data, { recursive: true })
const database = join(data, 'workspace.db')
if (values.fresh) for (const ending of ['', '-wal', '-shm']) rmSync(database + ending, { force: true })

/**
 * The port of the last start is reused if it is free, because browsers store sessions per origin. The first one is below
 * 32768, so that no system assigns it to another program until the next start.
 */
const portNote = join(data, 'port')
const wantedPort = existsSync(portNote) ? Number(readFileSync(portNote, 'utf8')) : randomInt(20_000, 32_768)
const port = Number(values.port) || ((await isFree(wantedPort)) ? wantedPort : 0)

const start = () => startServer({ data: database, port, variant, practice: true })
const server = await start().catch((error: unknown) => {
  if (!(error instanceof OtherLayout)) throw error
  const aside = `${database}.${new Date().toISOString().slice(0, 16).replaceAll(':', '')}`
  renameSync(database, aside)
  console.log(`${error.message} It is kept as ${aside}; this one begins anew.`)
  return start()
})

/** Tells other local programs the server's address. Contains the token, so only the current user can read it. */
const note = join(data, 'server.json')
const { url, wsUrl, token } = server
writeFileSync(`${note}.new`, JSON.stringify({ url, wsUrl, appUrl: url, token, pid: process.pid }), { mode: 0o600 })
renameSync(`${note}.new`, note)
writeFileSync(portNote, new URL(url).port)
console.log(`Workspace server: ${url}`)

const stopStorm = values.storm ? startStorm(server.store, Number(values.storm)) : () => {}

async function stop() {
  stopStorm()
  rmSync(note, { force: true })
  await server.stop()
}
process.once('SIGTERM', () => void stop())
process.once('SIGINT', () => void stop())

function isFree(wanted: number): Promise<boolean> {
  return new Promise((resolve) => {
    const probe = createServer()
    probe.once('error', () => resolve(false))
    probe.listen(wanted, '127.0.0.1', () => probe.close(() => resolve(true)))
  })
}
