import type { SyntheticEvent } from 'react'

/** For controls inside an element that handles the same event, such as a button in a clickable row. */
export const stopPropagation = (event: SyntheticEvent): void => event.stopPropagation()

/** For `onMouseDown` of controls that must not take the focus, such as the buttons of a text field. */
export const keepFocus = (event: SyntheticEvent): void => event.preventDefault()
