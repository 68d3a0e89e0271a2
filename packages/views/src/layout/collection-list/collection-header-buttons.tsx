import { useT } from '@quorvel/core/lib/use-t.ts'
import { IconButton, type IconButtonProps } from '@quorvel/ui/components/icon-button.tsx'
import { Button, type ButtonProps } from '@quorvel/ui/components/button.tsx'
import { cn } from '@quorvel/core/lib/cn.ts'
import { ListFilter, Plus, SlidersHorizontal, type LucideIcon } from 'lucide-react'

type TriggerProps = Omit<IconButtonProps, 'label' | 'children'> & { label?: string }

export interface CollectionFilterButtonProps extends TriggerProps {
  /** The number of active filters. */
  count?: number
  /** False if the menu around the button has a tooltip of its own. */
  hasTooltip?: boolean
}

/** The button of a filter menu. Pass it to the menu trigger's `render`. */
export function CollectionFilterButton({
  count = 0,
  hasTooltip = true,
  label,
  className,
  ...props
}: CollectionFilterButtonProps) {
  const { t } = useT('layout')
  const name = label ?? (count > 0 ? t(($) => $.collection.filter_count, { count }) : t(($) => $.collection.filter))
  const look = cn(count > 0 && 'w-auto min-w-(--button-height-sm) px-1.5 text-foreground', className)
  const content = (
    <>
      <ListFilter />
      {count > 0 && (
        <span className="grid h-4 min-w-4 place-items-center rounded-full bg-primary px-1 text-micro text-primary-foreground tabular-nums">
          {count}
        </span>
      )}
    </>
  )
  if (!hasTooltip)
    return (
      <Button variant="ghost" size="icon-sm" aria-label={name} className={look} {...props}>
        {content}
      </Button>
    )
  return (
    <IconButton label={name} tooltipSide="bottom" className={look} {...props}>
      {content}
    </IconButton>
  )
}

export interface CollectionDisplayButtonProps extends TriggerProps {
  /** The icon of the current layout, on pages with several. */
  icon?: LucideIcon
}

export function CollectionDisplayButton({
  icon: Icon = SlidersHorizontal,
  label,
  ...props
}: CollectionDisplayButtonProps) {
  const { t } = useT('layout')
  return (
    <IconButton label={label ?? t(($) => $.collection.display)} tooltipSide="bottom" {...props}>
      <Icon />
    </IconButton>
  )
}

/** Clears all filters and the search. Render it only while one is active. */
export function CollectionResetButton({ onClick }: Pick<ButtonProps, 'onClick'>) {
  const { t } = useT('layout')
  return (
    <Button variant="ghost" size="sm" onClick={onClick}>
      {t(($) => $.collection.reset)}
    </Button>
  )
}

export interface CollectionCreateButtonProps extends Omit<ButtonProps, 'children'> {
  label: string
}

/** The page's primary button. In a narrow header only its icon is visible. */
export const CollectionCreateButton = ({ label, className, ...props }: CollectionCreateButtonProps) => (
  <Button size="sm" aria-label={label} className={cn('ml-1', className)} {...props}>
    <Plus />
    <span className="@max-md/collection-header:hidden">{label}</span>
  </Button>
)
