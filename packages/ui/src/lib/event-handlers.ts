import type { SyntheticEvent } from 'react'

/**
 * Stops an event from reaching the surrounding elements. For controls inside an element that handles the
 * same event, such as a button in a clickable row.
 */
export const stopPropagation = (event: SyntheticEvent): void => event.stopPropagation()
