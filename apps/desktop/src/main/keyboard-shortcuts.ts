import { latinKey } from '@quorvel/core/shortcuts/latin-key.ts'
import type { BrowserWindow, Input } from 'electron'
import type { QueuedPushes } from '../shared/channels.ts'
import { sendToLiveRenderer } from './page-door.ts'
import { resetZoom, type ZoomablePage, zoomIn, zoomOut } from './zoom.ts'

export type ShortcutInput = Pick<Input, 'type' | 'key' | 'code' | 'shift' | 'control' | 'alt' | 'meta' | 'isAutoRepeat'>

/**
 * `false` passes the key on to the page, any other result withholds it. `true` means that nothing else has to be done.
 */
export type ShortcutOutcome =
  | boolean
  | 'close-tab'
  | 'open-settings'
  | 'new-window'
  | { action: 'select-tab'; key: number }

/** Handles a key before the page does. Zooms directly; the caller carries out any other outcome. */
export function handleAppShortcut(
  input: ShortcutInput,
  page: ZoomablePage,
  platform: NodeJS.Platform,
): ShortcutOutcome {
  if (input.type !== 'keyDown') return false
  const [primary, secondary] = platform === 'darwin' ? [input.meta, input.control] : [input.control, input.meta]
  const { shift } = input
  const key = latinKey(input)

  // Reloading is disabled, because it would discard unsaved text.
  if (key === 'F5' || (primary && key.toLowerCase() === 'r')) return true
  if (!primary || secondary || input.alt) return false

  // A held key repeats a zoom step, but triggers any other shortcut only once.
  const once = (outcome: ShortcutOutcome) => input.isAutoRepeat || outcome
  const zoom = (change: (page: ZoomablePage) => void) => {
    change(page)
    return true
  }

  if (/^[1-9]$/.test(key)) return once({ action: 'select-tab', key: Number(key) })
  // On a US keyboard, “+” is Shift and “=”. On others, such as German ones, it is a key of its own.
  if (key === '+' || (key === '=' && !shift)) return zoom(zoomIn)
  if (key === (shift ? '_' : '-')) return zoom(zoomOut)
  if (key === '0' && !shift) return zoom(resetZoom)
  if (key === ',' && !shift) return once('open-settings')
  if (key.toLowerCase() === 'n' && shift) return once('new-window')
  if (key.toLowerCase() === 'w' && !shift) return once('close-tab')
  return false
}

type QueuedShortcut = 'settings:open' | 'tab:select-by-shortcut' | 'window:new-by-shortcut'

/**
 * Handles the application's shortcuts before the page does. `dispatch` sends a message to this window or, if this
 * is an issue window, to a main window.
 */
export function installWindowShortcutHandler(
  window: BrowserWindow,
  dispatch: <Kind extends QueuedShortcut>(kind: Kind, payload: QueuedPushes[Kind], from: BrowserWindow) => void,
): void {
  let previousKey = ''
  window.webContents.on('before-input-event', (event, input) => {
    if (input.type === 'keyDown' && !input.isAutoRepeat) {
      if (input.key === 'Escape') sendToLiveRenderer(window, 'key:escape', previousKey === 'Escape')
      previousKey = input.key
    }
    const outcome = handleAppShortcut(input, window.webContents, process.platform)
    if (outcome === false) return
    event.preventDefault()
    if (outcome === 'close-tab') sendToLiveRenderer(window, 'tab:close-active', null)
    else if (outcome === 'open-settings') dispatch('settings:open', null, window)
    else if (outcome === 'new-window') dispatch('window:new-by-shortcut', null, window)
    // The page maps the number to a tab, because 9 selects the last one.
    else if (outcome !== true) dispatch('tab:select-by-shortcut', outcome.key, window)
  })
}
