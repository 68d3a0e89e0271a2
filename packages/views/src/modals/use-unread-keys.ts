import { type MouseEvent, useEffect, useRef } from 'react'

const READ_AFTER_MS = 300

/**
 * For a question that begins on the button which starts an agent. Returns whether that button was pressed by a key before
 * anybody can have read the question, such as by the second half of a double Enter. `isShown` is false while it is loading.
 */
export function useUnreadKeys(isShown = true): (click: MouseEvent) => boolean {
  const shownAt = useRef(Infinity)
  useEffect(() => {
    shownAt.current = isShown ? performance.now() : Infinity
  }, [isShown])
  // A click that was made by a key has no detail.
  return ({ detail }) => detail === 0 && performance.now() - shownAt.current < READ_AFTER_MS
}
