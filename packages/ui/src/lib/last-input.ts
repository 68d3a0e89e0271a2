let isKey = true
let isAtRest = false

export function rememberInput({ type }: Event): void {
  isAtRest = type === 'keydown'
  if (type !== 'pointermove') isKey = isAtRest
}

/**
 * Whether the last input was a key, not a press of the pointer. Unlike `:focus-visible`, it also tells this for the
 * focus that a closing popup gives back.
 */
export const wasLastInputKey = (): boolean => isKey

/** Whether the pointer hasn't moved since the last key press. What appears under it then must not react as if it were hovered. */
export const isPointerAtRest = (): boolean => isAtRest
