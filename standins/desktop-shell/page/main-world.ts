import { openCrossing } from './crossing.ts'

/** Runs before the page's own scripts and provides what the preload script exposes. */
declare const crossing: string

function freeze(value: unknown): unknown {
  if (typeof value === 'object' && value !== null && !ArrayBuffer.isView(value)) {
    Object.values(value).forEach(freeze)
    Object.freeze(value)
  }
  return value
}

/** Replaces `window.open`: no window opens, and the main process gets the URL. */
function replaceOpen(tellOpened: (url: string, name: string) => void): void {
  const open = window.open.bind(window)
  window.open = (url = 'about:blank', name = '', features) => {
    if (/^_(self|top|parent)$/i.test(name)) return open(url, name, features)
    tellOpened(String(url), name)
    return null
  }
}

if (window.top === window) {
  openCrossing(crossing, 'page', (name, value) => {
    if (name === 'window.open') replaceOpen(value as (url: string, name: string) => void)
    else if (name in window)
      throw new Error(`Cannot bind an API on top of an existing property on the window object: ${name}`)
    else Object.defineProperty(window, name, { value: freeze(value), enumerable: true })
  })
}
