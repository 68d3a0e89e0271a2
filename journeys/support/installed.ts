import { mkdirSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { buildTool } from '@quorvel/command-line-tool/build.mjs'
import { places } from '../../scripts/places.mjs'
import { freshHome } from './application.ts'

/**
 * Installs the built application in a new home folder. With `toolVersion`, the application includes a test build of the
 * command line tool with that version. Returns the options with which `startApplication` runs it.
 */
export async function installApplication(toolVersion?: string): Promise<{ home: string; main: string }> {
  const home = freshHome()
  const folder = join(home, 'application')
  mkdirSync(folder, { recursive: true })
  symlinkSync(places.build, join(folder, 'out'))
  writeFileSync(
    join(folder, 'package.json'),
    JSON.stringify({ name: 'quorvel', productName: 'Dravik', version: '1.2.0' }),
  )
  if (toolVersion) await buildPracticeTool(join(folder, 'resources/bin/quorvel'), toolVersion)
  return { home, main: join(folder, 'out/main/index.js') }
}

export const buildPracticeTool = (path: string, version: string): Promise<void> =>
  buildTool(path, { version, commit: 'journey', buildCommit: 'journey', date: '' })
