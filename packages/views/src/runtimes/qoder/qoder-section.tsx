import type { QoderConnection } from '@quorvel/core/api/endpoints/qoder.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { qoderStatus, type QoderStatus } from '@quorvel/core/runtimes/qoder-queries.ts'
import { Badge, type BadgeProps } from '@quorvel/ui/components/badge.tsx'
import { useId, type ReactNode } from 'react'

interface QoderSectionProps {
  title: string
  count?: number
  actions?: ReactNode
  footer?: ReactNode
  children: ReactNode
}

/** A titled card on the page of the hosted agent service. */
export function QoderSection({ title, count, actions, footer, children }: QoderSectionProps) {
  const titleId = useId()
  return (
    <section aria-labelledby={titleId} className="rounded-card border border-surface-border bg-surface">
      <header className="flex min-h-12 items-center gap-2 px-4 py-2">
        <h2 id={titleId} className="text-title-sm">
          {title}
        </h2>
        {count !== undefined && <span className="text-caption text-muted-foreground tabular-nums">{count}</span>}
        {actions && <div className="ml-auto flex items-center gap-1">{actions}</div>}
      </header>
      <div className="px-4 pb-4">{children}</div>
      {footer && <footer className="border-t px-4 py-2 text-caption text-muted-foreground">{footer}</footer>}
    </section>
  )
}

export const Fact = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="min-w-0">
    <dt className="text-micro text-muted-foreground uppercase">{label}</dt>
    <dd className="truncate">{children}</dd>
  </div>
)

const TONES: Record<QoderStatus, BadgeProps['variant']> = {
  online: 'success',
  error: 'destructive',
  starting: 'warning',
  not_configured: 'secondary',
  stopped: 'secondary',
  offline: 'secondary',
}

export function QoderStatusBadge({ connection }: { connection: QoderConnection }) {
  const { t } = useT('runtimes')
  const status = qoderStatus(connection)
  return (
    <Badge variant={TONES[status]}>
      <span className="size-1.5 rounded-full bg-current" />
      {t(($) => $.qoder[status])}
    </Badge>
  )
}
