let isKey = true

if (typeof window !== 'undefined') {
  window.addEventListener('keydown', () => (isKey = true), true)
  window.addEventListener('pointerdown', () => (isKey = false), true)
}

/**
 * Whether the last input was a key, not a press of the pointer. Unlike `:focus-visible`, it also tells this for the
 * focus that a closing popup gives back.
 */
export const wasLastInputKey = (): boolean => isKey
