import type { SyntheticEvent } from 'react'

/**
 * Stops an event from reaching the surrounding elements. For controls inside an element that handles the
 * same event, such as a button in a clickable row.
 */
export const stopPropagation = (event: SyntheticEvent): void => event.stopPropagation()

/**
 * For `onMouseDown` of a composer's buttons. Prevents the browser from moving the focus to the button, so that the text
 * field keeps its caret.
 */
export const keepFocusInComposer = (event: SyntheticEvent): void => event.preventDefault()
