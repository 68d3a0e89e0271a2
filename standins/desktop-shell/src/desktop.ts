import type { Browser } from './browser.ts'
import { Emitter } from './events.ts'
import type { BrowserWindow } from './window.ts'

/** The browser of this run. Stays pending in tests that only import modules. */
export const desktop: { browser: Promise<Browser> } = { browser: new Promise(() => {}) }

/** Window events for the application. "stayed" means that a window refused to close. */
export const windowNews = new Emitter() as Emitter & {
  on(name: 'created' | 'closed' | 'stayed' | 'focus' | 'blur', listener: (window: BrowserWindow) => void): unknown
}
