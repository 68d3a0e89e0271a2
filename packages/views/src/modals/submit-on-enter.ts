import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import type { KeyboardEvent } from 'react'

/** Returns a key handler for a single-line field in a dialog without a form element. */
export const submitOnEnter = (submit: () => void) => (event: KeyboardEvent) => {
  if (event.key === 'Enter' && !isImeComposing(event.nativeEvent)) submit()
}
