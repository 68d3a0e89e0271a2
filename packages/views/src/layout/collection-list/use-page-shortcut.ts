import { isPageShortcutEvent } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useEffect, useEffectEvent, type RefObject } from 'react'

/**
 * Shortcuts without modifiers that work wherever the focus is, except while the element is hidden or a dialog is open.
 */
export function usePageShortcut(
  owner: RefObject<HTMLElement | null>,
  onKey: (event: KeyboardEvent) => void,
  { disabled = false }: { disabled?: boolean } = {},
): void {
  const handle = useEffectEvent((event: KeyboardEvent) => {
    if (!isPageShortcutEvent(event)) return
    if (owner.current && owner.current.getClientRects().length > 0) onKey(event)
  })
  useEffect(() => {
    if (disabled) return undefined
    const listener = (event: KeyboardEvent) => handle(event)
    document.addEventListener('keydown', listener)
    return () => document.removeEventListener('keydown', listener)
  }, [disabled])
}
