import { cn } from '@quorvel/core/lib/cn.ts'
import { Collapsible, CollapsibleContent } from '@quorvel/ui/components/collapsible.tsx'
import type { ReactNode } from 'react'

interface FrameProps {
  children: ReactNode
  className?: string
}

/** The sections, one below the other. Each keeps its margins to itself, and none jumps when one above it opens. */
export const IssueSidebarStack = ({ children, className }: FrameProps) => (
  <div className={cn('flex flex-col gap-3 [overflow-anchor:none] [&>*]:flow-root', className)}>{children}</div>
)

/** What opens below a section's name. */
export const IssueSidebarCollapsible = ({ open, children, className }: FrameProps & { open: boolean }) => (
  <Collapsible open={open}>
    <CollapsibleContent className={className}>{children}</CollapsibleContent>
  </Collapsible>
)

export interface IssueSidebarPropertyGridProps {
  /** Rows of a label and a value (`PropRow`). */
  children: ReactNode
  /** Every label that an issue could have here: with them, the values begin at the same place on all issues. */
  sizerLabels?: readonly string[]
}

export const IssueSidebarPropertyGrid = ({ children, sizerLabels = [] }: IssueSidebarPropertyGridProps) => (
  <div
    className={cn(
      'grid grid-cols-[fit-content(min(44%,11rem))_minmax(0,1fr)] gap-x-6 px-5 text-label font-normal',
      // A longer name of the team's own breaks into lines.
      sizerLabels.length > 0 && '[&>[data-slot=prop-row]>:first-child]:contain-inline-size',
    )}
  >
    {children}
    {sizerLabels.length > 0 && (
      <div aria-hidden data-sizer className="invisible col-start-1 h-0 overflow-hidden">
        {sizerLabels.map((label) => (
          // As generated content, they are no text of the page.
          <div key={label} data-label={label} className="whitespace-nowrap before:content-[attr(data-label)]" />
        ))}
      </div>
    )}
  </div>
)
