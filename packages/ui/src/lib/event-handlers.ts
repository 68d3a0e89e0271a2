import type { MouseEvent, SyntheticEvent } from 'react'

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

/**
 * Returns a click handler that accepts only the first of several quick clicks. Use it if an action must not happen
 * twice, or if another button appears under the pointer after the first click.
 */
export const onFirstClick =
  (action: () => void) =>
  (event: MouseEvent): void => {
    if (event.detail <= 1) action()
  }

/**
 * Returns a click handler that ignores only the second click of a double click. Use it if people also click quickly on
 * purpose, for example to archive several notifications.
 */
export const exceptSecondClick =
  (action: () => void) =>
  (event: MouseEvent): void => {
    if (event.detail !== 2) action()
  }
