/*
 * Renders a titled section whose header takes one of three forms: a plain label, a label that is
 * itself the toggle button, or a custom heading with a separate chevron button. Whether it is
 * collapsed is decided by the caller: a click only reports the opposite value, and the section
 * changes once the new `collapsed` comes back as a prop.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { ChevronDown } from 'lucide-react'
import { useId, type ComponentProps, type ReactNode } from 'react'
import { PanelDisclosure } from '../panel-disclosure.tsx'

interface PanelSectionProps extends Omit<ComponentProps<'section'>, 'aria-label' | 'aria-labelledby'> {
  label: string
  /** Replaces the visible label. `label` is then only the accessible name of the section. */
  heading?: ReactNode
  /** A control at the end of the section's header. */
  action?: ReactNode
  /**
   * Applies even without `onCollapsedChange`. The content is then closed and the header has no
   * button to open it.
   */
  collapsed?: boolean
  /** Called when the user collapses or expands the section. If undefined, the section isn't collapsible. */
  onCollapsedChange?: (collapsed: boolean) => void
}

/** A section in a left column, with a header above its rows. */
export function PanelSection({
  label,
  heading,
  action,
  collapsed = false,
  onCollapsedChange,
  className,
  children,
  ...props
}: PanelSectionProps) {
  const [labelId, contentId] = [useId(), useId()]
  // Shared by two buttons that never render together, as one needs `heading` and the other its
  // absence. With `collapsed` true, a click reports false.
  const toggle = {
    type: 'button' as const,
    'aria-expanded': !collapsed,
    'aria-controls': collapsed ? undefined : contentId,
    onClick: () => onCollapsedChange?.(!collapsed),
  }
  // False becomes undefined here because React would write `data-collapsed="false"`, and the
  // `data-collapsed:` styles match the mere presence of the attribute.
  const chevron = (
    <ChevronDown
      size={12}
      data-collapsed={collapsed || undefined}
      className={cn(
        'transition-[rotate,opacity] motion-reduce:transition-none data-collapsed:-rotate-90',
        'not-data-collapsed:opacity-0 group-focus-within/label:opacity-100 group-hover/label:opacity-100',
      )}
    />
  )
  // With a custom heading the h3 is only hidden visually, because `aria-labelledby` still takes
  // the section's name from it.
  return (
    <section data-qv="panel-section" aria-labelledby={labelId} className={cn('mt-4', className)} {...props}>
      <div className="group/label flex h-7 items-center justify-between gap-2 px-3 text-caption font-medium text-faint-foreground">
        <h3 id={labelId} className={heading ? 'sr-only' : 'flex min-w-0 flex-1'}>
          {heading || !onCollapsedChange ? (
            <span className="truncate">{label}</span>
          ) : (
            <button {...toggle} className="flex min-w-0 items-center gap-1 rounded-xs hover:text-foreground">
              <span className="truncate">{label}</span>
              {chevron}
            </button>
          )}
        </h3>
        {heading && <div className="flex min-w-0 flex-1 items-center">{heading}</div>}
        {heading && onCollapsedChange && (
          <button
            {...toggle}
            aria-label={label}
            className={cn(
              'grid size-6 flex-none place-items-center rounded-xs',
              !collapsed && 'not-focus-visible:sr-only',
            )}
          >
            {chevron}
          </button>
        )}
        {action}
      </div>
      <PanelDisclosure id={contentId} open={!collapsed}>
        {children}
      </PanelDisclosure>
    </section>
  )
}
