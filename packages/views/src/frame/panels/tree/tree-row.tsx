import { cn } from '@quorvel/core/lib/cn.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { isTruncated } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { noDrag } from '@quorvel/ui/drag/marks.ts'
import { ChevronRight } from 'lucide-react'
import type { ComponentProps, KeyboardEvent, MouseEventHandler, ReactNode, Ref } from 'react'
import { PANEL_ROW_CLASS, panelRowAnchor, panelRowStateClass } from '../../../layout/list-column/panel-row.ts'
import { AppLink } from '../../../navigation/app-link.tsx'

type OnExpandedChange = (expanded: boolean) => void

/** Returns a key handler that expands and collapses a row with the arrow keys. */
export const treeRowKeyHandler =
  (expanded: boolean, onExpandedChange: OnExpandedChange | undefined) =>
  (event: KeyboardEvent): void => {
    if (!onExpandedChange || event.key !== (expanded ? 'ArrowLeft' : 'ArrowRight')) return
    // With one of these keys, an arrow key navigates back or forward.
    if (event.altKey || event.ctrlKey || event.metaKey) return
    event.preventDefault()
    onExpandedChange(!expanded)
  }

interface RowProps extends Omit<ComponentProps<'div'>, 'ref' | 'children'> {
  label: string
  icon: ReactNode
  /** Whether the open item is inside this collapsed row. */
  located?: boolean | undefined
  /** The id of the list that the row expands. */
  listId?: string | undefined
  /** Called when the pointer enters the button that expands the row. */
  onPrefetch?: (() => void) | undefined
  trailing?: ReactNode
  /** A ref to the row's element. */
  rowRef?: Ref<HTMLDivElement>
}

/**
 * Extends the label over the whole row, so that a click anywhere in the row activates it. Also draws the focus ring
 * around the row.
 */
const hitArea =
  'min-w-0 flex-1 truncate text-left outline-none after:absolute after:inset-0 after:rounded-nav-item focus-visible:after:outline-2 focus-visible:after:-outline-offset-2 focus-visible:after:outline-ring'

const chevronClass = (expanded: boolean) =>
  cn('size-4 transition-transform duration-(--duration-fast) motion-reduce:transition-none', expanded && 'rotate-90')

/** On hover and focus, the icon is replaced by a chevron. */
const iconClass =
  'grid size-4 place-items-center [&>svg]:size-4 group-hover/row:opacity-0 group-has-focus-visible/row:opacity-0 pointer-coarse:opacity-0'
const overIcon =
  'absolute inset-0 grid place-items-center opacity-0 group-hover/row:opacity-100 group-has-focus-visible/row:opacity-100 pointer-coarse:opacity-100'

const rowClass = (active: boolean, expanded: boolean, className: string | undefined) =>
  cn(
    PANEL_ROW_CLASS,
    panelRowStateClass(active),
    'group/row data-dragged:opacity-50 data-located:bg-[color-mix(in_oklab,var(--sidebar-accent)_34%,transparent)] data-located:text-foreground',
    'data-[drop-mark=after]:shadow-[0_2px_0_var(--brand)] data-[drop-mark=before]:shadow-[0_-2px_0_var(--brand)]',
    'data-[drop-mark=into]:bg-surface-hover data-[drop-mark=into]:outline-2 data-[drop-mark=into]:-outline-offset-2 data-[drop-mark=into]:outline-brand',
    expanded && !active && 'text-foreground',
    className,
  )

interface TreeToggleRowProps extends RowProps {
  expanded: boolean
  onExpandedChange: OnExpandedChange
  /** Rendered below the row's controls, such as a drop target. */
  underlay?: ReactNode
  /** A ref to the button. */
  ref?: Ref<HTMLButtonElement>
}

/** A row without a page. A click expands it. */
export function TreeToggleRow({
  label,
  icon,
  located = false,
  expanded,
  onExpandedChange,
  listId,
  onPrefetch,
  trailing,
  underlay,
  rowRef,
  className,
  ref,
  ...props
}: TreeToggleRowProps) {
  return (
    <div
      {...props}
      ref={rowRef}
      data-located={located ? '' : undefined}
      className={rowClass(false, expanded, className)}
    >
      {underlay}
      <span aria-hidden className="relative size-4 flex-none">
        <span className={iconClass}>{icon}</span>
        <span className={overIcon}>
          <ChevronRight className={chevronClass(expanded)} />
        </span>
      </span>
      <DeferredTooltip
        content={label}
        shouldOpen={isTruncated}
        trigger={
          <button
            ref={ref}
            type="button"
            aria-expanded={expanded}
            aria-controls={expanded ? listId : undefined}
            className={hitArea}
            onClick={() => onExpandedChange(!expanded)}
            onPointerEnter={onPrefetch}
            onKeyDown={treeRowKeyHandler(expanded, onExpandedChange)}
          >
            {label}
          </button>
        }
      />
      {trailing}
    </div>
  )
}

interface TreeRowProps extends RowProps {
  href: string
  /** Whether the row's page is open. */
  active: boolean
  expanded?: boolean
  /** If omitted, the row can't be expanded. */
  onExpandedChange?: OnExpandedChange
  /** The accessible name of the button that expands the row. */
  toggleLabel?: string
  /** Rendered directly after the label. */
  labelSuffix?: ReactNode
  /** Called first on each click on the link. Can prevent the navigation. */
  onNavigate?: MouseEventHandler<HTMLAnchorElement>
  /** Called before the link opens the page in the current tab. */
  onNavigateInPlace?: () => void
  /** A ref to the link. */
  ref?: Ref<HTMLAnchorElement>
}

/** A row that links to a page and can contain a list. */
export function TreeRow({
  href,
  label,
  icon,
  active,
  located = false,
  expanded = false,
  onExpandedChange,
  listId,
  toggleLabel,
  onPrefetch,
  labelSuffix,
  trailing,
  onNavigate,
  onNavigateInPlace,
  rowRef,
  className,
  ref,
  ...props
}: TreeRowProps) {
  const onKeyDown = treeRowKeyHandler(expanded, onExpandedChange)
  return (
    <div
      {...props}
      ref={rowRef}
      {...panelRowAnchor(active)}
      data-located={located && !active ? '' : undefined}
      className={rowClass(active, expanded, className)}
    >
      <span className="relative size-4 flex-none">
        <span aria-hidden className={onExpandedChange ? iconClass : 'grid size-4 place-items-center [&>svg]:size-4'}>
          {icon}
        </span>
        {onExpandedChange && (
          <button
            type="button"
            aria-label={toggleLabel}
            aria-expanded={expanded}
            aria-controls={expanded ? listId : undefined}
            {...noDrag}
            className={cn(overIcon, '-m-1 z-1 rounded-xs hover:bg-accent')}
            onClick={() => onExpandedChange(!expanded)}
            onPointerEnter={onPrefetch}
            onPointerDown={(event) => event.stopPropagation()}
            onKeyDown={onKeyDown}
          >
            <ChevronRight className={chevronClass(expanded)} />
          </button>
        )}
      </span>
      <DeferredTooltip
        content={label}
        shouldOpen={isTruncated}
        trigger={
          <AppLink
            ref={ref}
            href={href}
            newTabTitle={label}
            draggable={false}
            dir={labelSuffix ? undefined : 'auto'}
            aria-current={active ? 'page' : undefined}
            className={cn(hitArea, labelSuffix && 'flex items-center gap-1.5')}
            onClick={onNavigate}
            {...(onNavigateInPlace && { onNavigateInPlace })}
            onKeyDown={onKeyDown}
          >
            {labelSuffix ? (
              <span dir="auto" className="truncate">
                {label}
              </span>
            ) : (
              label
            )}
            {labelSuffix}
          </AppLink>
        }
      />
      {trailing}
    </div>
  )
}
