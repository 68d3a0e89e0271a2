import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps, MouseEventHandler, ReactNode } from 'react'
import { AppLink } from '../../navigation/app-link.tsx'
import { PANEL_ROW_CLASS, panelRowAnchor, panelRowStateClass } from './panel-row.ts'

interface PanelLinkProps {
  href: string
  label: string
  active: boolean
  icon?: ReactNode
  /** Text on a second line. */
  description?: ReactNode
  trailing?: ReactNode
  /** Called on a click, before the link navigates. */
  onNavigate?: MouseEventHandler<HTMLAnchorElement>
  onContextMenu?: MouseEventHandler<HTMLAnchorElement>
  /** Rendered next to the link instead of inside it, for example the row's menu. */
  menu?: ReactNode
  className?: string
}

/** A row of a left column that links to a page. */
export function PanelLink({
  href,
  label,
  active,
  icon,
  description,
  trailing,
  onNavigate,
  onContextMenu,
  menu,
  className,
}: PanelLinkProps) {
  return (
    <li>
      <AppLink
        href={href}
        newTabTitle={label}
        onClick={onNavigate}
        onContextMenu={onContextMenu}
        aria-current={active ? 'page' : undefined}
        {...panelRowAnchor(active)}
        className={cn(PANEL_ROW_CLASS, panelRowStateClass(active), className)}
      >
        {icon}
        {description ? (
          <span className="flex min-w-0 flex-1 flex-col">
            <span className="truncate">{label}</span>
            <span className="truncate text-caption font-normal text-muted-foreground">{description}</span>
          </span>
        ) : (
          <span className="min-w-0 flex-1 truncate">{label}</span>
        )}
        {trailing}
      </AppLink>
      {menu}
    </li>
  )
}

export const PanelList = ({ className, ...props }: ComponentProps<'ul'>) => (
  <ul className={cn('flex flex-col', className)} {...props} />
)

/** The number of entries behind a row. Renders nothing if it is 0. */
export const PanelCount = ({ value, className }: { value: number; className?: string }) =>
  value > 0 && (
    <span className={cn('text-caption font-normal text-faint-foreground tabular-nums', className)}>
      {value > 999 ? '999+' : value}
    </span>
  )
