import type { KeyboardEvent, SyntheticEvent } from 'react'

/**
 * Stops an event from reaching the surrounding elements. For controls inside an element that handles the
 * same event, such as a button in a clickable row.
 */
export const stopPropagation = (event: SyntheticEvent): void => event.stopPropagation()

/**
 * For a text field in a row that handles keys itself, so that typing in the field doesn't trigger them. Shortcuts with Ctrl or Cmd, such as
 * Ctrl+K, still reach the window.
 */
export const keepKeysFromRow = (event: KeyboardEvent): void => {
  const isShortcut = (event.ctrlKey || event.metaKey) && /^\S$/.test(event.key)
  if (!isShortcut) event.stopPropagation()
}
