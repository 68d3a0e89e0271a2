import { openCrossing } from './crossing.ts'

/** Runs first in the page's own world and puts there what the preload script exposes. */
declare const crossing: string

function freeze(value: unknown): unknown {
  if (typeof value === 'object' && value !== null && !ArrayBuffer.isView(value)) {
    Object.values(value).forEach(freeze)
    Object.freeze(value)
  }
  return value
}

if (window.top === window) {
  openCrossing(crossing, 'page', (name, value) => {
    if (name in window)
      throw new Error(`Cannot bind an API on top of an existing property on the window object: ${name}`)
    Object.defineProperty(window, name, { value: freeze(value), enumerable: true })
  })
}
