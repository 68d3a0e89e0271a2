import type { KeyboardEvent } from 'react'

/** Moves the focus to the previous button on the key `back` and to the next one on the key `on`. Wraps at the ends. */
export function stepThrough(event: KeyboardEvent<HTMLElement>, back: string, on: string): void {
  const step = event.key === on ? 1 : event.key === back ? -1 : 0
  if (step === 0 || event.target instanceof HTMLInputElement) return
  const buttons = [...event.currentTarget.querySelectorAll<HTMLElement>('button:not(:disabled), [role=menuitem]')]
  const index = buttons.indexOf(document.activeElement as HTMLElement)
  buttons.at((index + step) % buttons.length)?.focus()
  event.preventDefault()
}
