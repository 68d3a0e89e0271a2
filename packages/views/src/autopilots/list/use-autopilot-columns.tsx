import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { Autopilot } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { formatInTimeZone } from '@quorvel/core/schedules/format-in-time-zone.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Pause } from 'lucide-react'
import { useMemo } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { CollectionEmptyValue, CollectionNameCell } from '../../layout/collection-list/collection-cells.tsx'
import type { CollectionColumn } from '../../layout/collection-list/collection-types.ts'
import { RelativeTime } from '../../layout/relative-time.tsx'
import {
  AutopilotIcon,
  runVisual,
  AutopilotStatusIcon,
  TRIGGER_ICONS,
  useAutopilotWords,
} from '../autopilot-display.tsx'

export function useAutopilotColumns(): CollectionColumn<Autopilot>[] {
  const { t } = useT('autopilots')
  const locale = useLocale()
  return useMemo(() => {
    const createdFormat = new Intl.DateTimeFormat(locale)
    return [
      {
        key: 'name',
        header: t(($) => $.page.table.name),
        width: 220,
        sortKey: 'name',
        cell: (row) => (
          <CollectionNameCell title={row.title} titleTooltip={row.title} badges={<PauseBadge row={row} />} />
        ),
      },
      {
        key: 'assignee',
        header: t(($) => $.page.table.assignee),
        width: 144,
        core: true,
        hideable: true,
        cell: (row) => (
          <ActorCell type={row.assignee_type} id={row.assignee_id} isLive={row.assignee_type === 'agent'} />
        ),
      },
      {
        key: 'trigger',
        header: t(($) => $.page.table.trigger),
        width: 144,
        hideable: true,
        cell: (row) => <TriggerCell kinds={row.trigger_kinds} />,
      },
      {
        key: 'lastRun',
        header: t(($) => $.page.table.last_run),
        width: 112,
        sortKey: 'lastRun',
        hideable: true,
        cell: (row) => <LastRunCell row={row} />,
      },
      {
        key: 'nextRun',
        header: t(($) => $.page.table.next_run),
        width: 132,
        sortKey: 'nextRun',
        hideable: true,
        className: 'tabular-nums',
        cell: ({ next_run_at }) =>
          next_run_at ? formatInTimeZone(next_run_at, null, locale) : <CollectionEmptyValue />,
      },
      {
        key: 'mode',
        header: t(($) => $.page.table.mode),
        width: 104,
        hideable: true,
        cell: (row) => <ModeCell mode={row.execution_mode} />,
      },
      {
        key: 'creator',
        header: t(($) => $.page.table.created_by),
        width: 144,
        hideable: true,
        cell: (row) => <ActorCell type={row.created_by_type} id={row.created_by_id} />,
      },
      {
        key: 'created',
        header: t(($) => $.page.table.created),
        width: 104,
        sortKey: 'created',
        hideable: true,
        className: 'tabular-nums',
        cell: ({ created_at }) =>
          Number.isNaN(Date.parse(created_at)) ? (
            <CollectionEmptyValue />
          ) : (
            createdFormat.format(Date.parse(created_at))
          ),
      },
    ]
  }, [t, locale])
}

function PauseBadge({ row: { status, pause_reason } }: { row: Autopilot }) {
  const { t } = useT('autopilots')
  if (status !== 'paused') return null
  const reason =
    pause_reason === 'agent_runtime_required'
      ? t(($) => $.status.paused_runtime_required)
      : pause_reason === 'project_archived'
        ? t(($) => $.status.paused_project_archived)
        : t(($) => $.status.paused)
  return (
    <DeferredTooltip
      content={reason}
      trigger={
        <span role="img" aria-label={reason} className="flex-none text-muted-foreground">
          <Pause size={14} />
        </span>
      }
    />
  )
}

function ActorCell({ type, id, isLive = false }: { type: ActorType; id: string; isLive?: boolean }) {
  const { getActorName } = useActorName()
  return (
    <span className="flex min-w-0 items-center gap-2">
      <ActorAvatar
        actorType={type}
        actorId={id}
        size="xs"
        enableHoverCard={isLive}
        showStatusDot={isLive}
        profileLink={false}
      />
      <span className="truncate">{getActorName(type, id)}</span>
    </span>
  )
}

function TriggerCell({ kinds }: { kinds: readonly string[] }) {
  const words = useAutopilotWords()
  if (kinds.length === 0) return <CollectionEmptyValue />
  const entries = kinds.map((kind) => {
    const Icon = TRIGGER_ICONS[kind] ?? AutopilotIcon
    const label = words.triggerKind(kind)
    return (
      <span key={kind} className="flex min-w-0 items-center gap-1">
        <Icon size={14} aria-hidden className="flex-none text-muted-foreground" />
        {/* The column is only wide enough for one word. */}
        <span className={kinds.length > 1 ? 'sr-only' : 'truncate'}>{label}</span>
      </span>
    )
  })
  return (
    <DeferredTooltip
      content={kinds.map(words.triggerKind).join(', ')}
      trigger={<span className="flex w-fit max-w-full min-w-0 items-center gap-2">{entries}</span>}
    />
  )
}

function LastRunCell({ row: { last_run_at, last_run_status } }: { row: Autopilot }) {
  const words = useAutopilotWords()
  if (!last_run_at) return <CollectionEmptyValue />
  const status = last_run_status ?? ''
  const label = words.runStatus(status)
  return (
    <span className="flex min-w-0 items-center gap-1.5">
      {status && (
        <DeferredTooltip
          content={label}
          trigger={
            <span role="img" aria-label={label} className="flex-none">
              <AutopilotStatusIcon visual={runVisual(status)} size={14} />
            </span>
          }
        />
      )}
      <RelativeTime date={last_run_at} className="truncate" />
    </span>
  )
}

function ModeCell({ mode }: { mode: string }) {
  const words = useAutopilotWords()
  return <span className="truncate">{words.executionMode(mode)}</span>
}
