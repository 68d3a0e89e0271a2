import { cn } from '@quorvel/core/lib/cn.ts'
import { PageHeader } from '@quorvel/ui/components/page-header.tsx'
import { ChevronRight } from 'lucide-react'
import { Fragment, type ReactNode } from 'react'
import { AppLink } from '../navigation/app-link.tsx'

export interface BreadcrumbSegment {
  /** The path of the ancestor's page. Must be unique within the header. */
  href: string
  label: ReactNode
  /** Set this to let the segment shrink in a narrow header. */
  className?: string
}

export interface BreadcrumbHeaderProps {
  /** The ancestors of the current item, outermost first. */
  segments: readonly BreadcrumbSegment[]
  /** The current item. */
  leaf: ReactNode
  actions?: ReactNode
  leading?: ReactNode
  className?: string
}

export const BreadcrumbHeader = ({ segments, leaf, actions, leading, className }: BreadcrumbHeaderProps) => (
  <PageHeader leading={leading} className={className}>
    <div className="flex min-w-0 items-center gap-1.5 text-label font-normal">
      {segments.map(({ href, label, className: width = 'flex-none' }) => (
        <Fragment key={href}>
          <AppLink
            href={href}
            newTabTitle={typeof label === 'string' ? label : undefined}
            className={cn('truncate rounded-xs text-muted-foreground transition-colors hover:text-foreground', width)}
          >
            {label}
          </AppLink>
          <ChevronRight size={12} aria-hidden className="flex-none text-faint-foreground" />
        </Fragment>
      ))}
      {leaf}
    </div>
    {actions && <div className="flex flex-none items-center gap-1">{actions}</div>}
  </PageHeader>
)
