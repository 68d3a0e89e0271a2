import { DropdownMenu } from '@quorvel/ui/components/dropdown-menu.tsx'
import type { ReactNode } from 'react'

interface AnchoredMenuProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  /** The menu's content, which must set its own `anchor`. */
  children: ReactNode
}

/** A menu without a trigger. The caller controls whether it is open. */
export const AnchoredMenu = ({ open, onOpenChange, children }: AnchoredMenuProps) => (
  <DropdownMenu
    open={open}
    onOpenChange={(next, details) => {
      // The menu library treats a menu without a trigger as one that opens on hover, and would close it when the pointer leaves.
      if (!next && details.reason === 'trigger-hover') details.cancel()
      else onOpenChange(next)
    }}
  >
    {children}
  </DropdownMenu>
)
