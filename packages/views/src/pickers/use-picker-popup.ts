import { useHoldRows } from '../popups/held-rows.tsx'
import { useFrozenAnchor } from '../popups/use-frozen-anchor.ts'

/** Keeps the popup of a picker in its position while its button moves, and the rows of the list around it in their order. */
export function usePickerPopup(isOpen: boolean) {
  useHoldRows(isOpen)
  return useFrozenAnchor(isOpen)
}
