import { app } from './app.ts'
import { openDoors } from './doors.ts'
import { settings } from './settings.ts'

/**
 * Turns this process into the application's main process and starts the browser. Must be called before the main
 * module is loaded.
 */
export function run(): void {
  // Properties that Electron adds. `defaultApp` means that the application was started as a script.
  Object.assign(process, {
    type: 'browser',
    resourcesPath: settings.resources,
    ...(!settings.packaged && { defaultApp: true }),
  })
  if (settings.doors) openDoors()
  app.launch()

  let isAsked = false
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
    process.on(signal, () => {
      // A second signal, or a quit that takes too long, ends the process without asking the application.
      if (isAsked) app.exit(1)
      else app.quit()
      isAsked = true
      setTimeout(() => app.exit(1), 5000).unref()
    })
  }
  // Electron also reports such errors and continues.
  process.on('uncaughtException', (error) => console.error('Uncaught error in the main process:', error))
}
