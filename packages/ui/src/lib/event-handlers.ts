import type { SyntheticEvent } from 'react'

/** For controls inside an element that handles the same event, such as a button in a clickable row. */
export const stopPropagation = (event: SyntheticEvent): void => event.stopPropagation()

/** For `onMouseDown` of a composer's buttons: the text field keeps the focus and its caret. */
export const keepFocusInComposer = (event: SyntheticEvent): void => event.preventDefault()
