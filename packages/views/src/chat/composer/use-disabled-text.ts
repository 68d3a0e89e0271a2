import { useLayoutEffect, useRef, type RefObject } from 'react'

/**
 * Returns a ref for the element around a composer's text field. While the composer is disabled, the element is inert. If
 * the user is typing in the field at that time, it only becomes inert when they leave it. Otherwise it would lose the
 * focus, and the next letters would run shortcuts.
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
