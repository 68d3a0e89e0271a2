import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { app, nativeImage } from 'electron'

/** Outside the packed archive, because the system reads it as an ordinary file. */
export const windowIcon = (): string =>
  join(applicationFolder().replace(/app\.asar$/, 'app.asar.unpacked'), 'resources/icon.png')

/** The folder of package.json. For a main process that is started by its file, Electron names the folder of that file instead. */
function applicationFolder(): string {
  const start = app.getAppPath()
  for (let folder = start; folder !== dirname(folder); folder = dirname(folder))
    if (existsSync(join(folder, 'package.json'))) return folder
  return start
}

/** An installed application brings its icon along; a development run would show that of the bare shell. */
export function showDevelopmentDockIcon(): void {
  const icon = nativeImage.createFromPath(windowIcon())
  if (!icon.isEmpty()) app.dock?.setIcon(icon)
}
