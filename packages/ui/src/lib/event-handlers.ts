import type { SyntheticEvent } from 'react'

/**
 * Stops an event from reaching the surrounding elements. For controls inside an element that handles the
 * same event, such as a button in a clickable row.
 */
export const stopPropagation = (event: SyntheticEvent): void => event.stopPropagation()

/**
 * Prevents a click on a button from moving the focus out of a composer's text field. For `onMouseDown` of the
 * composer's buttons.
 */
export const keepFocusInComposer = (event: SyntheticEvent): void => event.preventDefault()
