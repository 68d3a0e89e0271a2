import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps } from 'react'
import { PEEK_CLASS } from '../../layout/list-column/column-motion.ts'

interface SpacePanelPeekProps extends ComponentProps<'div'> {
  /** Whether the preview shows a list column, which is wider than a panel. */
  isListPeek: boolean
}

/** A preview of a space's panel, shown over the page while the space's link in the rail is hovered. */
export const SpacePanelPeek = ({ isListPeek, className, ...props }: SpacePanelPeekProps) => (
  <div
    data-slot="space-panel-peek"
    className={cn(
      PEEK_CLASS,
      'max-md:hidden',
      isListPeek ? 'w-[min(var(--list-column-width),40vw)]' : 'w-(--sidebar-width)',
      className,
    )}
    {...props}
  />
)
