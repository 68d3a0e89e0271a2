import { focusNearby } from '@quorvel/ui/lib/focus-nearby.ts'
import { useLayoutEffect, useRef } from 'react'
import { useHoldRows } from '../popups/held-rows.tsx'
import { useFrozenAnchor } from '../popups/use-frozen-anchor.ts'

/**
 * What the popup of a picker needs in a list that others change: it keeps its position while its button moves, the list keeps its order, and
 * the focus stays nearby if the picked value removes the button.
 */
export function usePickerPopup(isOpen: boolean) {
  const popup = useRef<HTMLDivElement>(null)
  const { trigger, anchor } = useFrozenAnchor(isOpen)
  useHoldRows(isOpen)
  useLayoutEffect(() => {
    const button = trigger.current
    return () => {
      const { activeElement } = document
      // oxlint-disable-next-line react/exhaustive-deps -- the popup as it is when the picker unmounts
      if (button && (activeElement === button || popup.current?.contains(activeElement))) focusNearby(button)
    }
  }, [trigger])
  return { popup, trigger, anchor }
}
