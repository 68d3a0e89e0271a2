import { useState } from 'react'

interface PickerOpenState {
  open?: boolean
  onOpenChange?: (open: boolean) => void
  defaultOpen?: boolean
}

/** Whether a picker is open, and what changes that. It keeps its own state unless the caller gives `open`, and reports in either case. */
export function usePickerOpen({ open, onOpenChange, defaultOpen = false }: PickerOpenState) {
  const [ownOpen, setOwnOpen] = useState(defaultOpen)
  const change = (next: boolean) => {
    setOwnOpen(next)
    onOpenChange?.(next)
  }
  return [open ?? ownOpen, change] as const
}
