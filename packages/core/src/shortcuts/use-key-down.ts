import { useEffect, useEffectEvent } from 'react'

interface KeyDownOptions {
  /** Whether `onKey` gets the keys before the focused element and the page's other shortcuts. */
  first?: boolean
  disabled?: boolean
}

/** Calls `onKey` for each key that is pressed in the window, unless something nearer to the focus has stopped the event. */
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
