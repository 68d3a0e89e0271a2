import type { ClickIntent } from '../../navigation/click-intent.ts'
import { resolveClickIntent } from '../../navigation/click-intent.ts'

export interface LinkDependencies {
  /** Whether the app has its own tabs. If so, middle clicks and clicks with a modifier key preview an attachment too. */
  hasTabs: boolean
  /** Opens the preview of an attachment. Returns false if the address isn't an attachment of this server. */
  openAttachment: (address: string) => boolean
  open: (address: string, intent: ClickIntent) => void
}

/** Whether the target is one of a node view's own controls, and not its editable content. */
function isInNodeViewChrome(target: Element): boolean {
  return (
    target.closest('[data-node-view-wrapper], [data-node-view-content]')?.matches('[data-node-view-wrapper]') ?? false
  )
}

/** Opens the link under a left or middle click. Returns whether there was a link. */
export function followLink(event: MouseEvent, { hasTabs, openAttachment, open }: LinkDependencies): boolean {
  const target = event.target instanceof Element ? event.target : undefined
  if (!target || event.button > 1 || isInNodeViewChrome(target)) return false
  const address = target.closest('a')?.getAttribute('href') ?? undefined
  if (address === undefined || address.startsWith('mention://')) return false
  event.preventDefault()
  // Unsafe addresses are rendered as an empty `href`, which the browser would resolve to the current page.
  if (address === '') return true
  const isPlain = event.button === 0 && !event.metaKey && !event.ctrlKey && !event.shiftKey
  // Selecting a link's text by dragging also ends in a click.
  const selection = document.getSelection()
  if (isPlain && event.detail > 0 && selection?.type === 'Range' && target.contains(selection.anchorNode)) return true
  if ((hasTabs || isPlain) && openAttachment(address)) return true
  open(address, resolveClickIntent(event))
  return true
}
