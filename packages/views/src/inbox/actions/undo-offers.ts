import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useEffect } from 'react'
import { isInboxShortcut } from './inbox-shortcuts.ts'

interface UndoOffer {
  run: () => void
  /** The row that the step took out. The same step can be offered by its toast and by the page. */
  step?: string | null
  /** On the page itself, which also reopens the row. */
  isInline?: boolean
}

/** The latest last. */
const offers: UndoOffer[] = []

function onKeyDown(event: KeyboardEvent): void {
  const latest = offers.at(-1)
  if (!latest || !isInboxShortcut('undoInboxAction', event)) return
  event.preventDefault()
  const inline = latest.step && offers.findLast(({ step, isInline }) => isInline && step === latest.step)
  ;(inline || latest).run()
}

/** One press undoes one step: the latest one that is on offer. Returns how to withdraw the offer. */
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

/** Offers an undo on the page while a handler is given. `step` is the row that it brings back. */
export function useInboxUndoShortcut(handler: (() => void) | null | undefined, step: string | null = null): void {
  const latest = useLatest(handler)
  const isOffered = Boolean(handler)
  useEffect(
    () => (isOffered ? offerInboxUndo({ run: () => latest.current?.(), step, isInline: true }) : undefined),
    [isOffered, step, latest],
  )
}
