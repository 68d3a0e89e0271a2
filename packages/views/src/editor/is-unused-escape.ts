import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'

/**
 * Whether Escape is meant for the surroundings of a field and not for a menu or an input method. An editor without
 * an open menu also calls `preventDefault`, but loses its focus.
 */
export const isUnusedEscape = (event: KeyboardEvent): boolean =>
  event.key === 'Escape' &&
  !isImeComposing(event) &&
  !(event.defaultPrevented && event.target instanceof Node && event.target.contains(document.activeElement))
