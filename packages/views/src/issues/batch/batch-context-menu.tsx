import { ContextMenu, ContextMenuContent } from '@quorvel/ui/components/context-menu.tsx'
import type { ReactNode } from 'react'
import { usePointAnchor } from '../../popups/point-menu.ts'

interface BatchContextMenuProps {
  /** The position in the window, in pixels. */
  point: { x: number; y: number }
  open: boolean
  onOpenChange: (open: boolean) => void
  children: ReactNode
}

/** The context menu for several selected issues. */
export const BatchContextMenu = ({ point, open, onOpenChange, children }: BatchContextMenuProps) => (
  <ContextMenu open={open} onOpenChange={onOpenChange}>
    <ContextMenuContent anchor={usePointAnchor(point)} className="w-auto min-w-56">
      {children}
    </ContextMenuContent>
  </ContextMenu>
)
