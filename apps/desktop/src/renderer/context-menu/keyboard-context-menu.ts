import { isEditableShortcutTarget } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useEffect } from 'react'

/** Within this time the engine raises its own menu event for the same key. */
const NATIVE_ECHO_MS = 500

const asksForMenu = ({ key, shiftKey, ctrlKey, altKey, metaKey }: KeyboardEvent): boolean =>
  !ctrlKey && !altKey && !metaKey && (shiftKey ? key === 'F10' : key === 'ContextMenu')

/** Shift+F10 and the menu key open the menu of what has the focus, as a right-click on it would. */
export function useKeyboardContextMenu(): void {
  useEffect(() => {
    let openedAt: number | undefined

    const open = (event: KeyboardEvent) => {
      const { activeElement: focused } = document
      if (event.defaultPrevented || !asksForMenu(event)) return
      // In a field the engine's own event brings spelling and clipboard.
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
