import { app } from 'electron'
import { linkAmong, parseDeepLink } from './deep-links.ts'
import { desktopProtocol, isDevelopment } from './identity.ts'
import { dispatchToMainRenderer, ensureMainWindow } from './main-window.ts'
import { focusWindow } from './page-window.ts'

function handleDeepLink(link: string | undefined): void {
  const request = link === undefined ? undefined : parseDeepLink(link, desktopProtocol())
  if (request) dispatchToMainRenderer(request.kind, request.payload)
}

/** Links arrive as launch arguments, from a second instance that passes them on, and on macOS as events. */
export function receiveDeepLinks(): void {
  app.on('open-url', (event, link) => {
    event.preventDefault()
    handleDeepLink(link)
  })
  app.on('second-instance', (_event, launchArguments) => {
    const window = ensureMainWindow()
    if (window) focusWindow(window)
    handleDeepLink(linkAmong(launchArguments, desktopProtocol()))
  })
  handleDeepLink(linkAmong(process.argv, desktopProtocol()))
  takeDevelopmentToken()
}

function takeDevelopmentToken(): void {
  const token = process.env['QUORVEL_DEV_AUTH_TOKEN']
  delete process.env['QUORVEL_DEV_AUTH_TOKEN'] // child processes must not inherit it
  if (token && isDevelopment()) dispatchToMainRenderer('auth:token', { token, source: 'development' })
}
