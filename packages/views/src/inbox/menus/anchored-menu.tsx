import { DropdownMenu } from '@quorvel/ui/components/dropdown-menu.tsx'
import type { ReactNode } from 'react'

interface AnchoredMenuProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  /** Its content names the anchor. */
  children: ReactNode
}

/** A menu without a trigger of its own, which a button or another menu opens. */
export const AnchoredMenu = ({ open, onOpenChange, children }: AnchoredMenuProps) => (
  <DropdownMenu
    open={open}
    onOpenChange={(next, details) => {
      // The menu library takes it for a hover menu, and would close it when the pointer leaves.
      if (!next && details.reason === 'trigger-hover') details.cancel()
      else onOpenChange(next)
    }}
  >
    {children}
  </DropdownMenu>
)
