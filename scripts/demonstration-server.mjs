import { spawn } from 'node:child_process'
import { mkdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { places } from './places.mjs'

/**
 * Starts the demonstration server. It is ready when the file `note` contains its address.
 * @param {string} data The folder for its data.
 * @param {{ variant: string, fresh?: boolean, stdio: import('node:child_process').StdioOptions }} options
 */
export function startDemonstrationServer(data, { variant, fresh = false, stdio }) {
  const note = join(data, 'server.json')
  mkdirSync(data, { recursive: true })
  rmSync(note, { force: true })
  const choices = ['--data', data, '--variant', variant, ...(fresh ? ['--fresh'] : [])]
  const server = spawn(process.execPath, ['--import', 'tsx', 'src/index.ts', ...choices], {
    cwd: join(places.root, 'standins/workspace-server'),
    env: { ...process.env, TSX_TSCONFIG_PATH: join(places.root, 'tsconfig.base.json') },
    stdio,
  })
  return { server, note }
}
