import { cn } from '@quorvel/core/lib/cn.ts'
import type { ReactNode } from 'react'

interface ComposerDockProps {
  /** The inbox's actions for the open notification. */
  inboxBar?: ReactNode
  /** The button that leads to the latest comments. It places itself at the right edge. */
  jump?: ReactNode
  className?: string
}

/**
 * A row that floats above the comment box and takes no room in the page. The inbox's bar measures the row to know when to hide its labels, so
 * that it never reaches the button.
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
