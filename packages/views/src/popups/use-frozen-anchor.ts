import { useRef, useState } from 'react'

/**
 * Returns an anchor that keeps the trigger's position from the time of opening, so that a popup stays under the pointer
 * while its trigger moves or changes its size.
 */
export function useFrozenAnchor(isOpen: boolean) {
  const trigger = useRef<HTMLButtonElement>(null)
  const createAnchor = () => {
    let position: DOMRect | undefined
    return { getBoundingClientRect: () => (position ??= trigger.current?.getBoundingClientRect()) ?? new DOMRect() }
  }
  const [anchor, setAnchor] = useState(createAnchor)
  const [wasOpen, setWasOpen] = useState(isOpen)
  if (wasOpen !== isOpen) {
    setWasOpen(isOpen)
    if (isOpen) setAnchor(createAnchor())
  }
  return { trigger, anchor }
}
