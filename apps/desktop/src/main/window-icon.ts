import { join } from 'node:path'
import { app, nativeImage } from 'electron'

/** Outside the packed archive, because the system reads it as an ordinary file. */
export const windowIcon = (): string =>
  join(app.getAppPath().replace(/app\.asar$/, 'app.asar.unpacked'), 'resources/icon.png')

/** An installed application brings its icon along; a development run would show that of the bare shell. */
export function showDevelopmentDockIcon(): void {
  const icon = nativeImage.createFromPath(windowIcon())
  if (!icon.isEmpty()) app.dock?.setIcon(icon)
}
