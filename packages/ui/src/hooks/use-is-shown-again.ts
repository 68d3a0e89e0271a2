import { useLayoutEffect, useRef, type RefObject } from 'react'

/**
 * True for a moment when the component's page was hidden and is shown again. React then runs all effects again, so that
 * popups behave as if they had just been opened. An effect that focuses a field when it appears must check this, because
 * the person may have been writing in another one.
 */
export function useIsShownAgain(): RefObject<boolean> {
  const wasShown = useRef(false)
  const isShownAgain = useRef(false)
  useLayoutEffect(() => {
    isShownAgain.current = wasShown.current
    wasShown.current = true
    const timer = setTimeout(() => (isShownAgain.current = false))
    return () => clearTimeout(timer)
  }, [])
  return isShownAgain
}
