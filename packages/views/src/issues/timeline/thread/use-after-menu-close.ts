import { useCallback, useRef } from 'react'

const SETTLED_AFTER_MS = 300

/** Whether the focus has already left the closing menu, for example into an editor that a menu item has opened. */
function hasFocusMovedOn(): boolean {
  const { activeElement } = document
  return activeElement !== null && activeElement !== document.body && !activeElement.closest('[role=menu]')
}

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
  // On a busy machine, the menu can need longer to close than the time limit above.
  const finalFocus = useCallback(() => !isPending.current && !hasFocusMovedOn(), [])
  return { schedule, finalFocus }
}
