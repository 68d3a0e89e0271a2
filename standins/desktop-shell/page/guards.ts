import type { Asked, Told } from '../src/messages.ts'
import { afterPage } from './after-page.ts'
import { describeClick } from './describe-click.ts'

type Tell = (message: Omit<Told, 'document' | 'number'>) => void
type Ask = (kind: Asked['kind'], channel: string, values: unknown[]) => unknown

/** The parts of the Navigation API that are used here. TypeScript has no types for it yet. */
interface NavigateEvent extends Event {
  hashChange: boolean
  downloadRequest: string | null
  destination: { url: string; sameDocument: boolean }
}
declare const navigation: EventTarget

const here = /^_(self|top|parent)$/i

/** Handles what Electron controls instead of the page: navigation, new windows, right-clicks and closing the window. */
export function installGuards(tell: Tell, ask: Ask, hasCloseButton: boolean) {
  let mayLeave = !hasCloseButton
  const letLeave = () => {
    mayLeave = true
    // The navigation may turn out to be a download. The document stays then, and must be guarded again.
    setTimeout(() => (mayLeave = !hasCloseButton), 3000)
  }

  navigation.addEventListener('navigate', (event) => {
    const { destination, hashChange, downloadRequest } = event as NavigateEvent
    if (hashChange || destination.sameDocument || downloadRequest !== null) return
    if (ask('navigate', '', [destination.url]) === false) event.preventDefault()
    else letLeave()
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

  // By default, Chromium would open a dropped file or link in place of the page.
  for (const name of ['dragover', 'drop'] as const) afterPage(name, (event) => event.preventDefault())

  // Preventing the event makes Chromium ask this process, which lets the application decide whether the window may close.
  addEventListener('beforeunload', (event) => !mayLeave && event.preventDefault())

  return {
    letLeave,
    openWindow: (url: string, name: string) =>
      tell({ kind: 'new-window', channel: '', values: [new URL(url, location.href).href, name, 'new-window'] }),
  }
}
