import { app } from './app.ts'
import { openDoors } from './doors.ts'
import { settings } from './settings.ts'

/** Prepares this process to be the application's main process and starts the browser. The main module is loaded after it. */
export function run(): void {
  // What a main process finds in the real shell. `defaultApp`: it was started as a script of the shell's own program.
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
      // The second time, or when something refuses to end, nobody is asked any more.
      if (isAsked) app.exit(1)
      else app.quit()
      isAsked = true
      setTimeout(() => app.exit(1), 5000).unref()
    })
  }
  // The real shell reports such an error and goes on.
  process.on('uncaughtException', (error) => console.error('Uncaught error in the main process:', error))
}
