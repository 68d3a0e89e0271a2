import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { isPageShortcut } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useEffect } from 'react'

interface UndoOffer {
  run: () => void
  /** The key of the row that the action has removed. The toast and the page can offer to undo the same action. */
  step?: string | null
  /** Whether the button on the page offers this. It is preferred to the toast, because it also reopens the notification. */
  isInline?: boolean
}

/** The actions that can currently be undone, the latest last. */
const offers: UndoOffer[] = []

function onKeyDown(event: KeyboardEvent): void {
  const latest = offers.at(-1)
  if (!latest || !isPageShortcut('undoInboxAction', event)) return
  event.preventDefault()
  const inline = latest.step && offers.findLast(({ step, isInline }) => isInline && step === latest.step)
  ;(inline || latest).run()
}

/** Makes the undo shortcut run this offer while it is the latest one. Returns a function that withdraws it. */
export function offerInboxUndo(offer: UndoOffer): () => void {
  if (offers.length === 0) document.addEventListener('keydown', onKeyDown)
  offers.push(offer)
  return () => {
    const index = offers.indexOf(offer)
    if (index === -1) return
    offers.splice(index, 1)
    if (offers.length === 0) document.removeEventListener('keydown', onKeyDown)
  }
}

/** Handles the undo shortcut for the page's undo button while `handler` is given. `step` is the key of the row that it restores. */
export function useInboxUndoShortcut(handler: (() => void) | null | undefined, step: string | null = null): void {
  const latest = useLatest(handler)
  const isOffered = Boolean(handler)
  useEffect(
    () => (isOffered ? offerInboxUndo({ run: () => latest.current?.(), step, isInline: true }) : undefined),
    [isOffered, step, latest],
  )
}
