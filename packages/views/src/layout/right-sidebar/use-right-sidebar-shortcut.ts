import { isWindowShortcut } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useEffect, useEffectEvent, type RefObject } from 'react'

/** The shortcut that toggles the right sidebar of the visible page. */
export function useRightSidebarShortcut(page: RefObject<HTMLElement | null>, toggle: () => void): void {
  const handle = useEffectEvent((event: KeyboardEvent) => {
    if (!isWindowShortcut('toggleRightSidebar', event)) return
    if (!page.current || page.current.getClientRects().length === 0) return
    event.preventDefault()
    toggle()
  })
  useEffect(() => {
    const listener = (event: KeyboardEvent) => handle(event)
    document.addEventListener('keydown', listener)
    return () => document.removeEventListener('keydown', listener)
  }, [])
}
