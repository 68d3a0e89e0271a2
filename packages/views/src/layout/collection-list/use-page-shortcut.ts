import { isPageShortcutEvent } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useEffect, useEffectEvent, type RefObject } from 'react'
import { useModalStore } from '../../modals/modal-store.ts'

/** Plain keys for a part of the page, from wherever the focus is. They rest while that part is not drawn or a dialog is open. */
export function usePageShortcut(
  owner: RefObject<HTMLElement | null>,
  onKey: (event: KeyboardEvent) => void,
  { disabled = false }: { disabled?: boolean } = {},
): void {
  const handle = useEffectEvent((event: KeyboardEvent) => {
    if (!isPageShortcutEvent(event) || useModalStore.getState().modal) return
    // A page in a hidden tab is still mounted.
    if (owner.current && owner.current.getClientRects().length > 0) onKey(event)
  })
  useEffect(() => {
    if (disabled) return undefined
    const listener = (event: KeyboardEvent) => handle(event)
    document.addEventListener('keydown', listener)
    return () => document.removeEventListener('keydown', listener)
  }, [disabled])
}
