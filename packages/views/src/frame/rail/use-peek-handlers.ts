import type { PointerEvent } from 'react'
import { useAppShell } from '../../layout/app-shell/app-shell.tsx'
import type { Space } from '../../layout/space-for-path.ts'

/**
 * Returns handlers that preview a collapsed panel while the mouse is over the space's link. Touch and pen only
 * navigate.
 */
export function usePeekHandlers(space: Space, peekable: boolean) {
  const shell = useAppShell()
  const byMouse = (act: () => void) => (event: PointerEvent) => {
    if (event.pointerType === 'mouse') act()
  }
  return {
    onPointerEnter: byMouse(() => {
      if (peekable && shell?.navCollapsed) shell.requestPeek(space)
      else if (shell?.peekSpace) shell.releasePeek()
    }),
    onPointerLeave: byMouse(() => shell?.releasePeek()),
  }
}
