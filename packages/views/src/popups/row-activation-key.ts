import type { KeyboardEvent } from 'react'

/** Key handler for a row that acts as a button. Ignores keys pressed in the controls inside it. */
export function handleRowActivationKey(event: KeyboardEvent, activate: () => void): void {
  if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return
  event.preventDefault()
  activate()
}
