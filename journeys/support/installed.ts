import { mkdirSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { buildTool } from '@quorvel/command-line-tool/build.mjs'
import { places } from '../../scripts/places.mjs'

/**
 * Copies the built application to a folder, as if it was installed there. With `toolVersion`, it includes the
 * practice tool with that version. Returns the path of the main process's file.
 */
export async function installApplication(home: string, toolVersion?: string): Promise<string> {
  const folder = join(home, 'application')
  mkdirSync(folder, { recursive: true })
  symlinkSync(places.build, join(folder, 'out'))
  writeFileSync(
    join(folder, 'package.json'),
    JSON.stringify({ name: 'quorvel', productName: 'Dravik', version: '1.2.0' }),
  )
  if (toolVersion) await buildPracticeTool(join(folder, 'resources/bin/quorvel'), toolVersion)
  return join(folder, 'out/main/index.js')
}

export const buildPracticeTool = (path: string, version: string): Promise<void> =>
  buildTool(path, { version, commit: 'journey', buildCommit: 'journey', date: '' })
