import type { Ref } from 'react'

/**
 * Passes an element to a caller's `ref`, for components that also need the element themselves. Call the returned
 * function when the element is removed.
 */
export function giveRef<Element>(ref: Ref<Element> | undefined, element: Element | null): () => void {
  if (typeof ref === 'function') {
    const release = ref(element)
    return typeof release === 'function' ? release : () => void ref(null)
  }
  if (!ref) return () => {}
  ref.current = element
  return () => void (ref.current = null)
}
