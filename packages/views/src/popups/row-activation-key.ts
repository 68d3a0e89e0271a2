import type { KeyboardEvent } from 'react'

/** For a row that is a button and has controls of its own in it, whose keys are theirs. */
export function handleRowActivationKey(event: KeyboardEvent, activate: () => void): void {
  if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return
  event.preventDefault()
  activate()
}
