import { useLayoutEffect, useRef, type RefObject } from 'react'

/**
 * Makes the text field in the returned element inert while the composer is disabled. Waits until the user leaves the
 * field, because the next typed letters would otherwise run shortcuts.
 */
export function useDisabledText(isDisabled: boolean): RefObject<HTMLDivElement | null> {
  const ref = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const element = ref.current
    if (!element || !isDisabled) return undefined
    const disable = () => (element.inert = !element.contains(document.activeElement))
    disable()
    element.addEventListener('focusout', disable)
    return () => {
      element.removeEventListener('focusout', disable)
      element.inert = false
    }
  }, [isDisabled])
  return ref
}
