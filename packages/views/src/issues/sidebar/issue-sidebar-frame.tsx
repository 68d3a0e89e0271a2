import { cn } from '@quorvel/core/lib/cn.ts'
import { Collapsible, CollapsibleContent } from '@quorvel/ui/components/collapsible.tsx'
import type { ReactNode } from 'react'

interface FrameProps {
  children: ReactNode
  className?: string
}

/**
 * A stack of sections. Margins are inside the sections, so that opening one doesn't shift the layout. After a click,
 * the stack keeps its height until the pointer leaves it. Otherwise, closing a section could scroll a quick action
 * under the pointer, and the next click would run it.
 */
export const IssueSidebarStack = ({ children, className }: FrameProps) => (
  <div
    className={cn('flex flex-col gap-3 [overflow-anchor:none] [&>*]:flow-root', className)}
    onPointerDown={({ currentTarget }) => (currentTarget.style.minHeight = `${currentTarget.offsetHeight}px`)}
    onPointerLeave={({ currentTarget }) => (currentTarget.style.minHeight = '')}
  >
    {children}
  </div>
)

/** The collapsible content of a section. */
export const IssueSidebarCollapsible = ({ open, children, className }: FrameProps & { open: boolean }) => (
  <Collapsible open={open}>
    <CollapsibleContent className={className}>{children}</CollapsibleContent>
  </Collapsible>
)

export interface IssueSidebarPropertyGridProps {
  /** The rows of the section, normally `PropRow`s. */
  children: ReactNode
  /** All labels that any issue can show here. The widest one sets the column, so that values align across issues. */
  sizerLabels?: readonly string[]
}

export const IssueSidebarPropertyGrid = ({ children, sizerLabels = [] }: IssueSidebarPropertyGridProps) => (
  <div
    className={cn(
      'grid grid-cols-[fit-content(min(44%,11rem))_minmax(0,1fr)] gap-x-6 px-5 text-label font-normal',
      // Only `sizerLabels` set the width of the label column, so longer names of custom properties wrap.
      sizerLabels.length > 0 && '[&>[data-slot=prop-row]>:first-child]:contain-inline-size',
    )}
  >
    {children}
    {sizerLabels.length > 0 && (
      <div aria-hidden data-sizer className="invisible col-start-1 h-0 overflow-hidden">
        {sizerLabels.map((label) => (
          // Generated content, so that these invisible labels aren't part of the page's text.
          <div key={label} data-label={label} className="whitespace-nowrap before:content-[attr(data-label)]" />
        ))}
      </div>
    )}
  </div>
)
