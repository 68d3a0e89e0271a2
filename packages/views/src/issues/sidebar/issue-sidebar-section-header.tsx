import { cn } from '@quorvel/core/lib/cn.ts'
import { ChevronRight } from 'lucide-react'
import type { ReactNode } from 'react'

export interface IssueSidebarSectionHeaderProps {
  title: string
  open: boolean
  onOpenChange: (open: boolean) => void
  count?: number
  /** Also shows the count while the section is open. For sections that list only some of their entries. */
  countWhenOpen?: boolean
  /** Buttons at the end of the header. */
  actions?: ReactNode
  /** A status text that shrinks before the title does. */
  status?: ReactNode
  id?: string
  collapsible?: boolean
}

// The negative margin equals the padding, so that the title aligns with the labels.
const titleArea =
  '-ml-2 flex h-7 min-w-0 flex-auto items-center gap-1.5 rounded-button-sm px-2 text-left text-caption font-medium text-faint-foreground'

export const IssueSidebarSectionHeader = ({
  title,
  open,
  onOpenChange,
  count = 0,
  countWhenOpen = false,
  actions,
  status,
  id,
  collapsible = true,
}: IssueSidebarSectionHeaderProps) => (
  <div id={id} data-slot="issue-sidebar-section-header" className="group/section flex items-center gap-1 px-5">
    {collapsible ? (
      <button
        type="button"
        aria-expanded={open}
        onClick={() => onOpenChange(!open)}
        className={cn(titleArea, 'hover:text-foreground')}
      >
        <span className="truncate">{title}</span>
        {count > 0 && (!open || countWhenOpen) && (
          <span data-slot="section-count" className="font-normal text-faint-foreground tabular-nums">
            {count}
          </span>
        )}
        <ChevronRight
          size={12}
          aria-hidden
          className={cn(
            'transition-[rotate,opacity] duration-150 motion-reduce:transition-none',
            open && 'rotate-90 opacity-0 group-focus-within/section:opacity-100 group-hover/section:opacity-100',
          )}
        />
      </button>
    ) : (
      <div className={titleArea}>
        <span className="truncate">{title}</span>
      </div>
    )}
    {status}
    {/* Aligns the icon of the last button with the end of the rows. */}
    {actions && <div className="-mr-1 flex flex-none items-center gap-0.5">{actions}</div>}
  </div>
)
