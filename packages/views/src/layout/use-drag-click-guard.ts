import { useEffect, useState } from 'react'

/** Long enough for the click that follows a drop to arrive. */
const DRAG_CLICK_GUARD_MS = 50

// On the window and early: the drag has the document's listeners stop the click before the page could cancel it.
const cancelClick = (event: MouseEvent) => event.preventDefault()

function createGuard() {
  let timer: ReturnType<typeof setTimeout> | undefined
  const disarm = () => {
    clearTimeout(timer)
    window.removeEventListener('click', cancelClick, true)
  }
  return {
    disarm,
    arm() {
      disarm()
      window.addEventListener('click', cancelClick, true)
    },
    release() {
      clearTimeout(timer)
      timer = setTimeout(disarm, DRAG_CLICK_GUARD_MS)
    },
  }
}

/** Keeps the release that ends a drag from also following the link under the pointer: `arm` at its start, `release` at its end. */
export function useDragClickGuard(): { arm: () => void; release: () => void } {
  const [guard] = useState(createGuard)
  useEffect(() => guard.disarm, [guard])
  return guard
}
