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
 * Returns a click handler that ignores the second click of a double click, and all that follow as quickly. Use it if an action
 * takes effect quickly and must not happen twice: the second click would repeat it, or do it for the next item, whose button is
 * then under the pointer.
 */
export const onFirstClick =
  (action: () => void) =>
  (event: MouseEvent): void => {
    if (event.detail <= 1) action()
  }

/**
 * Returns a click handler that only ignores the second click of a double click. Use it instead of `onFirstClick` if people also click
 * many times in quick succession on purpose, for example to archive one notification after another.
 */
export const exceptSecondClick =
  (action: () => void) =>
  (event: MouseEvent): void => {
    if (event.detail !== 2) action()
  }
