import type { Browser } from './browser.ts'
import { Emitter } from './events.ts'
import type { BrowserWindow } from './window.ts'

/** The browser of this run. Windows wait for it. Nothing resolves it in a test that only loads the module. */
export const desktop: { browser: Promise<Browser> } = { browser: new Promise(() => {}) }

/** What windows tell the application: "created", "closed", "stayed" (it refused to close), "focus", "blur". */
export const windowNews = new Emitter() as Emitter & {
  on(name: 'created' | 'closed' | 'stayed' | 'focus' | 'blur', listener: (window: BrowserWindow) => void): unknown
}
