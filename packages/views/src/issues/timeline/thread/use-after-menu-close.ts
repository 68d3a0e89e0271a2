import { useCallback, useRef } from 'react'

const SETTLED_AFTER_MS = 300

/** For menu items that move the focus. They run while the menu closes, and keep it from returning the focus to its trigger. */
export function useAfterMenuClose() {
  const isPending = useRef(false)
  const schedule = useCallback(
    (action: () => void) => () => {
      isPending.current = true
      setTimeout(() => {
        action()
        setTimeout(() => (isPending.current = false), SETTLED_AFTER_MS)
      })
    },
    [],
  )
  const finalFocus = useCallback(() => !isPending.current, [])
  return { schedule, finalFocus }
}
