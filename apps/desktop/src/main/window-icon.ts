import { app, nativeImage } from 'electron'
import { resourceFile } from './application-files.ts'

export const windowIcon = (): string => resourceFile('icon.png')

/** An installed application brings its icon along; a development run would show that of the bare shell. */
export function showDevelopmentDockIcon(): void {
  const icon = nativeImage.createFromPath(windowIcon())
  if (!icon.isEmpty()) app.dock?.setIcon(icon)
}
