import { cn } from '@quorvel/core/lib/cn.ts'
import type { ReactNode } from 'react'

interface ComposerDockProps {
  /** The inbox's actions for the open notification. */
  inboxBar?: ReactNode
  /** The jump-to-latest button, which positions itself at the right edge. */
  jump?: ReactNode
  className?: string
}

/**
 * A row that floats above the comment box without taking up space. It is a size container for the inbox's bar, which hides its labels before
 * it would reach the button.
 */
export const ComposerDock = ({ inboxBar, jump, className }: ComposerDockProps) => (
  <div
    data-composer-dock=""
    className={cn(
      'pointer-events-none absolute inset-x-0 @container/inbox-bar flex min-h-10 items-center justify-center [&>*]:pointer-events-auto',
      className,
    )}
  >
    {inboxBar && (
      <div className="flex max-w-[calc(100%---spacing(24))] min-w-0 justify-center pointer-events-none [&>*]:pointer-events-auto">
        {inboxBar}
      </div>
    )}
    {jump}
  </div>
)
