import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { app } from 'electron'

/**
 * The folder of package.json. `app.getAppPath()` differs when Electron is started with a file: then it returns
 * that file's folder.
 */
export function applicationFolder(): string {
  const start = app.getAppPath()
  for (let folder = start; folder !== dirname(folder); folder = dirname(folder))
    if (existsSync(join(folder, 'package.json'))) return folder
  return start
}

/**
 * A file of the application's `resources` folder. An installed application has that folder outside of its packed
 * archive, because the system reads icons, programs and libraries as ordinary files.
 */
export const resourceFile = (...names: string[]): string =>
  join(applicationFolder().replace(/app\.asar$/, 'app.asar.unpacked'), 'resources', ...names)
