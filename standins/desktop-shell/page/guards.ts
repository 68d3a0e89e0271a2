import type { Asked, Told } from '../src/messages.ts'
import { afterPage } from './after-page.ts'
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

const here = /^_(self|top|parent)$/i

/** What the shell does before, or in place of, the page: navigation, new windows, right-clicks and the closing of the window. */
export function installGuards(tell: Tell, ask: Ask, hasCloseButton: boolean) {
  let mayLeave = !hasCloseButton
  const letLeave = () => {
    mayLeave = true
    // What was left for may turn out to be a download, and the document stays.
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

  // Dropped on the page, a file or link would replace it.
  for (const name of ['dragover', 'drop'] as const) afterPage(name, (event) => event.preventDefault())

  // The browser then asks us, and we ask the application, which may keep the window open.
  addEventListener('beforeunload', (event) => !mayLeave && event.preventDefault())

  return {
    letLeave,
    openWindow: (url: string, name: string) =>
      tell({ kind: 'new-window', channel: '', values: [new URL(url, location.href).href, name, 'new-window'] }),
  }
}
