import { isWindowShortcut } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useKeyDown } from '@quorvel/core/shortcuts/use-key-down.ts'
import type { RefObject } from 'react'

/** The shortcut that toggles the right sidebar of the visible page. */
export function useRightSidebarShortcut(page: RefObject<HTMLElement | null>, toggle: () => void): void {
  useKeyDown((event) => {
    if (!isWindowShortcut('toggleRightSidebar', event)) return
    if (!page.current || page.current.getClientRects().length === 0) return
    event.preventDefault()
    toggle()
  })
}
