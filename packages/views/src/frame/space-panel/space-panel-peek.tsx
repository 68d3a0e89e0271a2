import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps } from 'react'
import { PEEK_CLASS } from '../../layout/list-column/column-motion.ts'

interface SpacePanelPeekProps extends ComponentProps<'div'> {
  /** It stands for a list column, which is wider than a panel. */
  isListPeek: boolean
}

/** A space's panel, laid over the page while its rail entry is pointed at. */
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
