import { isPlainShortcut } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { shortcutMatchesEvent } from '@quorvel/core/shortcuts/shortcut-event.ts'
import { getShortcut } from '@quorvel/core/shortcuts/shortcut-store.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import type { KeyboardEvent } from 'react'

/** Makes the submit shortcut work anywhere in a dialog, not only in text fields. */
export function handleSendKey(event: KeyboardEvent<HTMLElement>, send: () => void): void {
  const { nativeEvent, currentTarget, target } = event
  if (event.defaultPrevented || event.repeat || isImeComposing(nativeEvent)) return
  if (!(target instanceof Element)) return
  // Popups that were opened from the dialog handle the shortcut themselves, except for pickers.
  if (!currentTarget.contains(target) && !target.closest('[data-slot=picker-panel]')) return
  const chord = getShortcut('send')
  if (!chord || !shortcutMatchesEvent(chord, nativeEvent)) return
  if (isPlainShortcut(chord, 'Enter') && target.closest('button, [role=button], [role=switch]')) return
  event.preventDefault()
  send()
}
