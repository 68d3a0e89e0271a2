import { isPageShortcutEvent } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useEffect, useEffectEvent, type RefObject } from 'react'

/** Calls `onKey` for keys without modifiers, except while the element is hidden or the keys go to a dialog, menu or text. */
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
