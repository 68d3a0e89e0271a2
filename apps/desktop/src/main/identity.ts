import { join, resolve } from 'node:path'
import { app } from 'electron'

const setting = (name: string, otherwise: string) => process.env[name]?.trim() || otherwise

export const desktopAppName = (): string => setting('DESKTOP_APP_NAME', 'Dravik')
export const desktopAppId = (): string => setting('DESKTOP_APP_ID', 'example.quorvel.desktop')
export const desktopProtocol = (): string => setting('DESKTOP_PROTOCOL', 'quorvel')

/** Development runs have their own name, so that their files are separate from those of an installed application. */
function developmentAppName(): string {
  const suffix = process.env['DESKTOP_APP_SUFFIX']
  return `${desktopAppName()} Canary${suffix ? ` ${suffix}` : ''}`
}

export const isDevelopment = (): boolean => !app.isPackaged

/** Sets the application's name, user-data folder and link protocol. Must run before anything reads the folder. */
export function takeIdentity(): void {
  const name = isDevelopment() ? developmentAppName() : desktopAppName()
  app.setName(name)
  const chosen = app.commandLine.getSwitchValue('user-data-dir')
  if (chosen) app.setPath('userData', resolve(chosen))
  else if (isDevelopment()) app.setPath('userData', join(app.getPath('appData'), name))
  registerScheme(desktopProtocol(), chosen)
}

function registerScheme(protocol: string, userData: string): void {
  const [, script] = process.argv
  // In development the system would otherwise open links with a bare Electron, which doesn't know which application to
  // run.
  if (process.defaultApp && script) {
    // With the same profile, the link reaches the running instance instead of starting another one.
    const profile = userData ? [`--user-data-dir=${resolve(userData)}`] : []
    app.setAsDefaultProtocolClient(protocol, process.execPath, [resolve(script), ...profile])
  } else app.setAsDefaultProtocolClient(protocol)
}
