import type { Ref } from 'react'

/** Hands an element on to a caller's `ref`, for a component that needs it too. Call the answer when the element goes. */
export function giveRef<Element>(ref: Ref<Element> | undefined, element: Element | null): () => void {
  if (typeof ref === 'function') {
    const release = ref(element)
    return typeof release === 'function' ? release : () => void ref(null)
  }
  if (!ref) return () => {}
  ref.current = element
  return () => void (ref.current = null)
}
