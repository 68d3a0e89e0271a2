import { useEffect, useEffectEvent } from 'react'

interface KeyDownOptions {
  /** Calls `onKey` in the capture phase, so before the handlers of the focused element and of other shortcuts. */
  first?: boolean
  disabled?: boolean
}

/** Calls `onKey` for each `keydown` event that reaches the document. */
export function useKeyDown(
  onKey: (event: KeyboardEvent) => void,
  { first = false, disabled = false }: KeyDownOptions = {},
): void {
  const handle = useEffectEvent(onKey)
  useEffect(() => {
    if (disabled) return undefined
    const listener = (event: KeyboardEvent) => handle(event)
    document.addEventListener('keydown', listener, first)
    return () => document.removeEventListener('keydown', listener, first)
  }, [first, disabled])
}
