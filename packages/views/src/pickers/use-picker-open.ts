import { useState } from 'react'

interface PickerOpenState {
  open?: boolean
  onOpenChange?: (open: boolean) => void
  defaultOpen?: boolean
}

/** The open state of a picker. Uncontrolled unless the caller passes `open`. `onOpenChange` is called in both cases. */
export function usePickerOpen({ open, onOpenChange, defaultOpen = false }: PickerOpenState) {
  const [ownOpen, setOwnOpen] = useState(defaultOpen)
  const change = (next: boolean) => {
    setOwnOpen(next)
    onOpenChange?.(next)
  }
  return [open ?? ownOpen, change] as const
}
