import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { app } from 'electron'

/** The folder of package.json. For a main process that is started by its file, Electron names the folder of that file instead. */
export function applicationFolder(): string {
  const start = app.getAppPath()
  for (let folder = start; folder !== dirname(folder); folder = dirname(folder))
    if (existsSync(join(folder, 'package.json'))) return folder
  return start
}

/**
 * A file of the application's `resources` folder. An installed application has that folder outside of its packed archive, because
 * the system reads icons, programs and libraries as ordinary files.
 */
export const resourceFile = (...names: string[]): string =>
  join(applicationFolder().replace(/app\.asar$/, 'app.asar.unpacked'), 'resources', ...names)
