import type { Asked, Told } from '../src/messages.ts'
import { describeClick } from './describe-click.ts'

type Tell = (message: Omit<Told, 'document' | 'number'>) => void
type Ask = (kind: Asked['kind'], channel: string, values: unknown[]) => unknown

/** The Navigation API as far as it is used here. */
interface NavigateEvent extends Event {
  hashChange: boolean
  downloadRequest: string | null
  destination: { url: string; sameDocument: boolean }
}
declare const navigation: EventTarget

const modifiers = ['Control', 'Shift', 'Alt', 'Meta', 'AltGraph']
const here = /^_(self|top|parent)$/i
/** Keys with which one edits; all others with Control or Command would reach the browser's own commands. */
const editing = /^([acvxzy]|arrow\w+|home|end|backspace|delete|enter|insert)$/i

/** What the shell does before, or in place of, the page: keys, navigation, new windows, right-clicks and the closing of the window. */
export function installGuards(tell: Tell, ask: Ask, hasCloseButton: boolean) {
  let mayLeave = !hasCloseButton

  /** Runs after all listeners that the page has, unless one of them took the event for itself. */
  const afterPage = <Name extends keyof WindowEventMap>(name: Name, work: (event: WindowEventMap[Name]) => void) =>
    addEventListener(
      name,
      () => addEventListener(name, (event) => !event.defaultPrevented && work(event), { once: true }),
      true,
    )

  addEventListener(
    'keydown',
    (event) => {
      const { key, code, repeat, isComposing, shiftKey, ctrlKey, altKey, metaKey, location } = event
      // The shell's own keys all have a modifier or are function keys. Each ask takes time, and a person types the others.
      if (modifiers.includes(key) || !(ctrlKey || metaKey || altKey || /^F\d+$/.test(key))) return
      const names = { shift: shiftKey, control: ctrlKey, alt: altKey, meta: metaKey }
      const held = Object.entries(names).flatMap(([name, isHeld]) => (isHeld ? [name] : []))
      const input = {
        type: 'keyDown',
        key,
        code,
        isAutoRepeat: repeat,
        isComposing,
        ...names,
        location,
        modifiers: held,
      }
      if (ask('key', '', [input]) !== false) return
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    true,
  )
  afterPage('keydown', (event) => {
    if ((event.ctrlKey || event.metaKey) && !editing.test(event.key)) event.preventDefault()
  })

  navigation.addEventListener('navigate', (event) => {
    const { destination, hashChange, downloadRequest } = event as NavigateEvent
    if (hashChange || destination.sameDocument || downloadRequest !== null) return
    if (ask('navigate', '', [destination.url]) === false) event.preventDefault()
    else mayLeave = true
  })

  const openInstead = (event: MouseEvent) => {
    const link = event
      .composedPath()
      .find((element) => element instanceof HTMLAnchorElement || element instanceof HTMLAreaElement)
    if (!link?.href || link.hasAttribute('download')) return
    const isModified = event.ctrlKey || event.metaKey || event.shiftKey || event.button === 1
    if (!isModified && (!link.target || here.test(link.target))) return
    event.preventDefault()
    tell({
      kind: 'new-window',
      channel: '',
      values: [link.href, link.target, isModified ? 'background-tab' : 'foreground-tab'],
    })
  }
  afterPage('click', openInstead)
  afterPage('auxclick', (event) => event.button === 1 && openInstead(event))

  afterPage('contextmenu', (event) => {
    event.preventDefault()
    tell({ kind: 'context-menu', channel: '', values: [describeClick(event)] })
  })

  // Dropped on the page, a file or link would replace it.
  for (const name of ['dragover', 'drop'] as const) afterPage(name, (event) => event.preventDefault())

  // The browser then asks us, and we ask the application, which may keep the window open.
  addEventListener('beforeunload', (event) => !mayLeave && event.preventDefault())

  return {
    letLeave: () => void (mayLeave = true),
    openWindow: (url: string, name: string) =>
      tell({ kind: 'new-window', channel: '', values: [new URL(url, location.href).href, name, 'new-window'] }),
  }
}
