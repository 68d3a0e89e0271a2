import { isPageShortcutEvent, isWithin, rolesOf } from '@quorvel/core/shortcuts/shortcut-target.ts'

/**
 * Whether a key without modifiers may act on the issues of a page. False if it was pressed in a text field, menu or
 * dialog.
 */
export const isPlainPageKey = (event: KeyboardEvent): boolean => isPageShortcutEvent(event) && !event.shiftKey

/** Whether Space activates the focused element, such as a button. */
export const isControlTarget = (target: EventTarget | null): boolean =>
  isWithin(
    target,
    `button, summary, input, select, audio, video, ${rolesOf('button', 'checkbox', 'switch', 'radio', 'tab', 'slider', 'option')}`,
  )
