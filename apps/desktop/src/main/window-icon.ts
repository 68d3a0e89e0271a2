import { app, nativeImage } from 'electron'
import { resourceFile } from './application-files.ts'

export const windowIcon = (): string => resourceFile('icon.png')

/** Sets the dock icon of a development run, which would otherwise be Electron's own. */
export function showDevelopmentDockIcon(): void {
  const icon = nativeImage.createFromPath(windowIcon())
  if (!icon.isEmpty()) app.dock?.setIcon(icon)
}
