import { useLayoutEffect, useRef, useState, type RefObject } from 'react'

export type Presence = 'entering' | 'present' | 'leaving'

/**
 * Keeps a closed element mounted until its exit animation has ended. Render the element while `presence` is set, and pass `presence` as its
 * `data-presence` attribute for the styles to animate. Without an animation it disappears immediately.
 */
export function usePresence<Element extends HTMLElement>(
  isOpen: boolean,
): { ref: RefObject<Element | null>; presence: Presence | null } {
  const ref = useRef<Element>(null)
  const [presence, setPresence] = useState<Presence | null>(isOpen ? 'present' : null)
  if (isOpen && (presence === null || presence === 'leaving')) setPresence('entering')
  if (!isOpen && (presence === 'present' || presence === 'entering')) setPresence('leaving')

  useLayoutEffect(() => {
    if (presence !== 'entering' && presence !== 'leaving') return undefined
    let isCurrent = true
    // `getAnimations` flushes the styles, which starts their transitions.
    const motions = ref.current?.getAnimations().map(({ finished }) => finished) ?? []
    void Promise.allSettled(motions).then(() => {
      if (isCurrent) setPresence(presence === 'entering' ? 'present' : null)
    })
    return () => {
      isCurrent = false
    }
  }, [presence])
  return { ref, presence }
}
