import type { ClickIntent } from '../../navigation/click-intent.ts'
import { resolveClickIntent } from '../../navigation/click-intent.ts'

export interface LinkPowers {
  /** Whether the window has tabs, so that a changed click means a tab and no file. */
  hasTabs: boolean
  /** False when the address is no file of this server. */
  openAttachment: (address: string) => boolean
  open: (address: string, intent: ClickIntent) => void
}

/** Controls that a block draws around itself; its own text, such as a table's, is part of the text. */
function isInNodeViewChrome(target: Element): boolean {
  return (
    target.closest('[data-node-view-wrapper], [data-node-view-content]')?.matches('[data-node-view-wrapper]') ?? false
  )
}

/** Follows the link under a click with the left or the middle button. True when there was one. */
export function followLink(event: MouseEvent, { hasTabs, openAttachment, open }: LinkPowers): boolean {
  const target = event.target instanceof Element ? event.target : undefined
  if (!target || event.button > 1 || isInNodeViewChrome(target)) return false
  const address = target.closest('a')?.getAttribute('href') ?? undefined
  if (address === undefined || address.startsWith('mention://')) return false
  event.preventDefault()
  // An unsafe address is left out of the page. The browser would take the empty one for that of the page itself.
  if (address === '') return true
  const isPlain = event.button === 0 && !event.metaKey && !event.ctrlKey && !event.shiftKey
  // Dragging over the words of a link selects them, to change or copy them.
  const selection = document.getSelection()
  if (isPlain && event.detail > 0 && selection?.type === 'Range' && target.contains(selection.anchorNode)) return true
  if ((hasTabs || isPlain) && openAttachment(address)) return true
  open(address, resolveClickIntent(event))
  return true
}
