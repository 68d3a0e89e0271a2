import { isEditableShortcutTarget } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useEffect } from 'react'

/** Chromium also sends its own "contextmenu" event for the key, within this time. */
const NATIVE_ECHO_MS = 500

const asksForMenu = ({ key, shiftKey, ctrlKey, altKey, metaKey }: KeyboardEvent): boolean =>
  !ctrlKey && !altKey && !metaKey && (shiftKey ? key === 'F10' : key === 'ContextMenu')

/** Opens the context menu of the focused element on Shift+F10 and the menu key, as a right-click would. */
export function useKeyboardContextMenu(): void {
  useEffect(() => {
    let openedAt: number | undefined

    const open = (event: KeyboardEvent) => {
      const { activeElement: focused } = document
      if (event.defaultPrevented || !asksForMenu(event)) return
      // In text fields Chromium's own event is used, because only it provides spelling suggestions and clipboard
      // commands.
      if (!focused || focused === document.body || isEditableShortcutTarget(focused)) return
      const { left, top, width, height } = focused.getBoundingClientRect()
      const rightClick = new MouseEvent('contextmenu', {
        bubbles: true,
        cancelable: true,
        button: 2,
        clientX: left + Math.min(16, width / 2),
        clientY: top + Math.min(height, 24) / 2,
      })
      const isClaimed = !focused.dispatchEvent(rightClick)
      if (!isClaimed) return
      event.preventDefault()
      openedAt = performance.now()
    }
    const swallowEcho = (event: MouseEvent) => {
      if (openedAt === undefined || !event.isTrusted) return
      const isEcho = performance.now() - openedAt < NATIVE_ECHO_MS
      openedAt = undefined
      if (!isEcho) return
      event.preventDefault()
      event.stopImmediatePropagation()
    }
    window.addEventListener('keydown', open)
    window.addEventListener('contextmenu', swallowEcho, { capture: true })
    return () => {
      window.removeEventListener('keydown', open)
      window.removeEventListener('contextmenu', swallowEcho, { capture: true })
    }
  }, [])
}
