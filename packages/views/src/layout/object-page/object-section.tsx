import { cn } from '@quorvel/core/lib/cn.ts'
import { Button, type ButtonProps } from '@quorvel/ui/components/button.tsx'
import { ChevronRight, TriangleAlert, type LucideIcon } from 'lucide-react'
import { useId, useState, type ReactNode } from 'react'

interface ObjectSectionProps {
  title: string
  /** A count after the title. It is also shown if it is 0. */
  count?: ReactNode
  /** Buttons in the section's header, normally one or two `ObjectSectionAction`s. */
  action?: ReactNode
  collapsible?: boolean
  defaultOpen?: boolean
  className?: string
  children: ReactNode
}

/** A section of an object's page, with a title. */
export function ObjectSection({
  title,
  count,
  action,
  collapsible = false,
  defaultOpen = true,
  className,
  children,
}: ObjectSectionProps) {
  const [titleId, contentId] = [useId(), useId()]
  const [isExpanded, setExpanded] = useState(defaultOpen)
  const isOpen = !collapsible || isExpanded
  return (
    <section aria-labelledby={titleId} className={className}>
      <div className="flex h-7 items-center gap-2">
        <h2 id={titleId} className="min-w-0 text-title-sm">
          {collapsible ? (
            <button
              type="button"
              aria-expanded={isOpen}
              aria-controls={contentId}
              onClick={() => setExpanded(!isOpen)}
              className={cn(
                'flex max-w-full items-center gap-1 rounded-xs hover:text-foreground',
                !isOpen && 'text-muted-foreground',
              )}
            >
              <span className="truncate">{title}</span>
              <ChevronRight
                size={14}
                aria-hidden
                className={cn(
                  'flex-none text-muted-foreground transition-[rotate] motion-reduce:transition-none',
                  isOpen && 'rotate-90',
                )}
              />
            </button>
          ) : (
            <span className="block truncate">{title}</span>
          )}
        </h2>
        {count !== undefined && count !== null && (
          <span className="flex-none text-caption text-muted-foreground tabular-nums">{count}</span>
        )}
        {action && isOpen && (
          // A ghost button has invisible padding. The negative margin aligns its text with the right edge.
          <div className="ml-auto flex flex-none items-center gap-1 has-[>[data-variant=ghost]:last-child]:-mr-[9px]">
            {action}
          </div>
        )}
      </div>
      {collapsible ? (
        <div
          id={contentId}
          aria-hidden={!isOpen}
          inert={!isOpen}
          className={cn(
            // The clip margin leaves space for focus rings, and for the hover background of rows, which is wider than
            // the column. It is a plain length, because browsers ignore `calc()` there.
            'overflow-clip [interpolate-size:allow-keywords] [overflow-clip-margin:8px]',
            'transition-[height,opacity,visibility] motion-reduce:transition-none',
            !isOpen && 'invisible h-0 opacity-0',
          )}
        >
          <div className="pt-2">{children}</div>
        </div>
      ) : (
        <div className="pt-2">{children}</div>
      )}
    </section>
  )
}

interface ObjectSectionActionProps extends Omit<ButtonProps, 'variant' | 'size'> {
  icon?: LucideIcon
}

/** A ghost button in a section's header, with an icon and a short label. */
export const ObjectSectionAction = ({ icon: Icon, children, ...props }: ObjectSectionActionProps) => (
  <Button variant="ghost" size="sm" {...props}>
    {Icon && <Icon size={14} aria-hidden />}
    {children}
  </Button>
)

/** The bordered card that holds a section's rows. */
export const ObjectSectionCard = ({ className, children }: { className?: string; children: ReactNode }) => (
  <div
    className={cn(
      'rounded-card border border-surface-border bg-surface',
      '[&>:first-child]:rounded-t-[inherit] [&>:last-child]:rounded-b-[inherit] [&>:not(:last-child)]:border-b',
      className,
    )}
  >
    {children}
  </div>
)

interface ObjectSectionEmptyProps {
  icon?: LucideIcon
  title?: string
  /** Says what the section will contain, or what to do first. */
  description: ReactNode
  action?: ReactNode
  className?: string
}

/** A row that is shown if a section has no content. */
export const ObjectSectionEmpty = ({ icon: Icon, title, description, action, className }: ObjectSectionEmptyProps) => (
  <div
    data-qv="empty-state"
    data-variant="section"
    className={cn(
      'flex min-h-13 items-center gap-3 rounded-card border border-dashed border-input py-2 pr-2 pl-3.5 text-muted-foreground',
      className,
    )}
  >
    {Icon && <Icon size={18} aria-hidden className="flex-none text-faint-foreground" />}
    <div className="min-w-0 flex-1 text-pretty">
      {title && <div className="font-medium text-foreground">{title}</div>}
      <div className="text-label font-normal">{description}</div>
    </div>
    {action && <div className="flex flex-none items-center gap-1">{action}</div>}
  </div>
)

interface ObjectSectionFailureProps {
  text: string
  retryLabel: string
  onRetry: () => void
}

/**
 * Shown instead of a section's content if that could not be loaded. An empty state would wrongly say that the section
 * has none.
 */
export const ObjectSectionFailure = ({ text, retryLabel, onRetry }: ObjectSectionFailureProps) => (
  <div role="alert">
    <ObjectSectionEmpty
      icon={TriangleAlert}
      description={text}
      action={
        <Button variant="outline" size="sm" onClick={onRetry}>
          {retryLabel}
        </Button>
      }
    />
  </div>
)
