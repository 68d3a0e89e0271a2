import { useCallback, useRef } from 'react'

const SETTLED_AFTER_MS = 300

/** For menu entries that put the focus somewhere: they run once the menu is closing, which then leaves the focus where it went. */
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
