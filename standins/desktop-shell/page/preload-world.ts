import { decode, encode } from '../src/codec.ts'
import type { Asked, KeyInput, PageSettings, Pushed, Told } from '../src/messages.ts'
import { openCrossing } from './crossing.ts'
import { createIpcRenderer } from './ipc-renderer.ts'
import { installGuards } from './guards.ts'
import { installKeys, releaseKey } from './keys.ts'

/** Runs first in each document, in an isolated world, and then runs the application's preload script there. */
declare const settings: PageSettings
declare const preload: ((require: unknown, module: unknown, exports: unknown, process: unknown) => void) | undefined
declare function desktopShellTell(text: string): void
declare function desktopShellFrameKey(text: string): void

/** Blocks the page until the main process responds. */
function askAtOnce(asked: Asked): unknown {
  const request = new XMLHttpRequest()
  request.open('POST', settings.askAddress, false)
  request.send(encode(asked))
  return decode(request.responseText)
}

const isKeyFree = (input: KeyInput) =>
  askAtOnce({ page: settings.page, document: '', after: 0, kind: 'key', channel: '', values: [input] }) !== false

function start(): void {
  const document = Math.random().toString(36).slice(2)
  let told = 0
  let leaving = false
  addEventListener('pagehide', () => (leaving = true), true)
  addEventListener('pageshow', () => (leaving = false), true)

  const tell = (message: Omit<Told, 'document' | 'number'>) => {
    const text = encode({ ...message, document, number: told + 1 } satisfies Told)
    told++
    // While the page unloads, the protocol's binding is already gone. A beacon still arrives.
    if (leaving) navigator.sendBeacon(`${settings.tellAddress}?page=${settings.page}`, text)
    else desktopShellTell(text)
  }
  const ask = (kind: Asked['kind'], channel: string, values: unknown[]) =>
    askAtOnce({ page: settings.page, document, after: told, kind, channel, values })

  installKeys(isKeyFree, { hold: (input) => tell({ kind: 'held-key', channel: '', values: [input] }) })
  const { ipcRenderer, receive } = createIpcRenderer(tell, ask)
  const guards = installGuards(tell, ask, settings.hasCloseButton)
  Object.assign(globalThis, {
    desktopShellReceive(text: string) {
      const message = decode(text) as Pushed
      if (message.kind === 'leaving') guards.letLeave()
      else if (message.kind === 'free-key') releaseKey(message.input)
      else receive(message)
    },
  })

  const crossing = openCrossing(settings.crossing, 'preload', () => {})
  crossing.expose('window.open', guards.openWindow)
  const electron = {
    ipcRenderer,
    contextBridge: { exposeInMainWorld: crossing.expose },
    webFrame: {
      getZoomFactor: () => 1,
      getZoomLevel: () => 0,
      setVisualZoomLevelLimits: () => {},
    },
  }
  const process = {
    ...settings.process,
    argv: settings.arguments,
    type: 'renderer',
    sandboxed: true,
    contextIsolated: true,
  }
  const module = { exports: {} }
  const require = (name: string) => {
    if (name === 'electron' || name === 'electron/renderer') return electron
    throw new Error(`module not found: ${name}`)
  }
  try {
    preload?.(require, module, module.exports, process)
  } catch (error) {
    console.error(error)
    tell({ kind: 'preload-error', channel: '', values: [error] })
  }
}

// Only the top frame gets the bridge, because frames may show untrusted documents.
if (window.top === window) start()
else installKeys(isKeyFree, { report: (input) => desktopShellFrameKey(encode(input)) })
