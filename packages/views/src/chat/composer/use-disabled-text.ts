import { useLayoutEffect, useRef, type RefObject } from 'react'

/**
 * Makes the element around a text field inert while the composer is disabled. If somebody is typing there, it only does so
 * once they leave the field. Otherwise the next letters would run shortcuts, for example when the agent's machine is
 * offline for a moment.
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
