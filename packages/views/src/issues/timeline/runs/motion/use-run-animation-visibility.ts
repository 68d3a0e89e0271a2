import { useEffect, useState } from 'react'

/** Whether a row is in the viewport. Rows are rendered ahead of time, and their spinners must not run there. */
export function useRunAnimationVisibility() {
  const [element, ref] = useState<Element | null>(null)
  const [visible, setVisible] = useState(true)
  useEffect(() => {
    if (!element || typeof IntersectionObserver === 'undefined') return undefined
    const observer = new IntersectionObserver((entries) => setVisible(entries.at(-1)?.isIntersecting ?? true))
    observer.observe(element)
    return () => observer.disconnect()
  }, [element])
  return { ref, visible }
}
