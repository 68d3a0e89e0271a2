import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { QODER_PROVIDER } from '@quorvel/core/runtimes/machine-locator.ts'
import { qoderStatus, type QoderStatus } from '@quorvel/core/runtimes/qoder-queries.ts'
import type { RuntimeMachine } from '@quorvel/core/runtimes/runtime-machines.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import {
  CollectionEmptyValue,
  CollectionNameCell,
  CollectionTag,
} from '../../layout/collection-list/collection-cells.tsx'
import { rowLinkInteractiveProps } from '../../layout/collection-list/row-link-interactive.ts'
import { HealthLine } from '../components/health-line.tsx'
import { MachineIcon } from '../components/machine-icon.tsx'
import { ProviderLogo } from '../components/provider-logo.tsx'
import type { RuntimesPageRow } from './page-rows.ts'

interface NameCellProps {
  row: RuntimesPageRow
  userId: string | null
  members: readonly Member[]
  onConnectQoder: () => void
}

export function PageNameCell({ row, userId, members, onConnectQoder }: NameCellProps) {
  const { t } = useT('runtimes')
  switch (row.kind) {
    case 'machine':
      return <MachineNameCell machine={row.machine} userId={userId} members={members} />
    case 'qoder': {
      const { connection } = row
      const hasFailed = qoderStatus(connection) === 'error' && connection.lastError
      return (
        <CollectionNameCell
          icon={<ProviderLogo provider={QODER_PROVIDER} className="size-4 flex-none" />}
          title={t(($) => $.qoder.cloud_title)}
          description={hasFailed ? connection.lastError : t(($) => $.page.rows.provided_by, { vendor: 'Qoder' })}
          trailing={
            !connection.configured && (
              <Button
                variant="outline"
                size="xs"
                {...rowLinkInteractiveProps}
                onClick={(event) => {
                  event.stopPropagation()
                  onConnectQoder()
                }}
              >
                {t(($) => $.page.rows.connect)}
              </Button>
            )
          }
        />
      )
    }
    case 'coming-soon': {
      const { provider, name, vendor } = row.service
      return (
        <CollectionNameCell
          muted
          icon={<ProviderLogo provider={provider} className="size-4 flex-none opacity-50" />}
          title={name}
          description={t(($) => $.page.rows.provided_by, { vendor })}
        />
      )
    }
    case 'action': {
      const { icon: Icon, title, description, control } = row
      return (
        <CollectionNameCell
          icon={
            <span className="grid size-6 flex-none place-items-center rounded-sm border border-dashed border-input text-muted-foreground">
              <Icon size={14} aria-hidden />
            </span>
          }
          title={title}
          description={description}
          trailing={control}
        />
      )
    }
  }
}

function MachineNameCell({
  machine,
  userId,
  members,
}: Pick<NameCellProps, 'userId' | 'members'> & { machine: RuntimeMachine }) {
  const { t } = useT('runtimes')
  const ownerId = machine.runtimes[0]?.owner_id
  const owner =
    ownerId && ownerId === userId
      ? t(($) => $.page.rows.owner_you)
      : members.find(({ user_id }) => user_id === ownerId)?.name
  const facts = [machine.deviceSummary, owner].filter(Boolean).join(' · ')
  return (
    <CollectionNameCell
      icon={<MachineIcon machine={machine} />}
      title={machine.title}
      titleTooltip={machine.title}
      badges={machine.isCurrent && <CollectionTag>{t(($) => $.machine.this_machine)}</CollectionTag>}
      description={
        facts ||
        (machine.section === 'cloud'
          ? t(($) => $.machine.metrics.cloud_worker)
          : t(($) => $.machine.metrics.local_daemon))
      }
    />
  )
}

export function RuntimeWorkloadCell({ row }: { row: RuntimesPageRow }) {
  if (row.kind === 'machine')
    return row.machine.health === 'online' ? (
      <WorkloadText running={row.machine.runningCount} queued={row.machine.queuedCount} />
    ) : (
      <CollectionEmptyValue />
    )
  if (row.kind !== 'qoder') return null
  return qoderStatus(row.connection) === 'online' ? (
    <WorkloadText running={row.connection.activeRuns} queued={row.connection.queuedRuns} />
  ) : (
    <CollectionEmptyValue />
  )
}

function WorkloadText({ running, queued }: { running: number; queued: number }) {
  const { t } = useT('runtimes')
  return running + queued === 0
    ? t(($) => $.machine.metrics.workload_idle)
    : t(($) => $.machine.metrics.workload_hint, { running, queued })
}

const hollow = 'border border-faint-foreground'
const QODER_DOT: Record<QoderStatus, string> = {
  online: 'bg-success',
  starting: 'bg-warning',
  error: 'bg-destructive',
  offline: hollow,
  stopped: hollow,
  not_configured: hollow,
}

export function RuntimeStatusCell({ row, bootstrapping }: { row: RuntimesPageRow; bootstrapping: boolean }) {
  const { t } = useT('runtimes')
  const line = 'flex min-w-0 items-center gap-1.5'
  switch (row.kind) {
    case 'machine': {
      const { isCurrent, runtimes, health, lastSeenAt } = row.machine
      if (isCurrent && bootstrapping && runtimes.length === 0)
        return (
          <span className={line}>
            <Spinner className="size-3.5" />
            {t(($) => $.page.bootstrapping.title)}
          </span>
        )
      return (
        <HealthLine health={health} lastSeenAt={lastSeenAt} className={cn(health === 'online' && 'text-foreground')} />
      )
    }
    case 'qoder': {
      const status = qoderStatus(row.connection)
      if (status === 'not_configured') return <Badge variant="warning">{t(($) => $.page.rows.not_connected)}</Badge>
      return (
        <span className={cn(line, status === 'online' && 'text-foreground', status === 'error' && 'text-destructive')}>
          <span className={cn('size-2 flex-none rounded-full', QODER_DOT[status])} />
          {t(($) => $.qoder[status])}
        </span>
      )
    }
    case 'coming-soon':
      return <Badge variant="secondary">{t(($) => $.page.groups.cloud.coming_soon)}</Badge>
    case 'action':
      return null
  }
}
