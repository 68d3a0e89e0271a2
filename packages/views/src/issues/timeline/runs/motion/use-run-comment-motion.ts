import { useLayoutEffect, useRef } from 'react'
import { FAST_MS, MICRO_MS, revealElement } from './reveal-element.ts'

/** Animates what changes about a run while it is on screen. Attach the ref to the run's slot. */
export function useRunCommentMotion(entering: boolean, replyId: string | undefined, status: string) {
  const slot = useRef<HTMLDivElement>(null)
  const previous = useRef({ entering, replyId, status })
  useLayoutEffect(() => {
    const before = previous.current
    previous.current = { entering, replyId, status }
    const animation =
      entering && !before.entering
        ? revealElement(slot.current, FAST_MS, 4)
        : replyId && replyId !== before.replyId
          ? revealElement(slot.current?.querySelector(`[data-comment-content="${CSS.escape(replyId)}"]`), FAST_MS)
          : status !== before.status
            ? revealElement(slot.current?.querySelector('[data-run-status]'), MICRO_MS)
            : undefined
    return () => animation?.cancel()
  }, [entering, replyId, status])
  return slot
}
