/*
 * Renders the cells of the agent list, one small component per column, all fed from the same row.
 * The cells keep no state of their own. They tell two kinds of gaps apart: an agent that isn't
 * bound to a runtime gets a warning, while details that are merely absent from the row get a
 * neutral empty value. The name of an access scope comes from an exported function, so that the
 * filter menu shows the same words as the column.
 */
import { accessScopeOf, type AgentListRow } from '@quorvel/core/agents/agent-rows.ts'
import type { AgentAccessScope } from '@quorvel/core/agents/access-scope.ts'
import { isAgentRuntimeBound } from '@quorvel/core/agents/permissions.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT, type Lookup } from '@quorvel/core/lib/use-t.ts'
import { runtimeDisplayLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Lock, TriangleAlert } from 'lucide-react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { ActorWithName } from '../../actors/actor-with-name.tsx'
import {
  CollectionEmptyValue,
  CollectionNameCell,
  CollectionTag,
} from '../../layout/collection-list/collection-cells.tsx'
import { ProviderLogo } from '../../runtimes/components/provider-logo.tsx'
import { availabilityConfig } from '../components/presence-display.ts'

interface CellProps {
  row: AgentListRow
}

/** Returns the translated name of an access scope. `t` must belong to the namespace "agents". */
export const accessLabel = (scope: AgentAccessScope, t: Lookup): string =>
  ({
    workspace: t(($) => $.access.scope_labels.workspace),
    'specific-people': t(($) => $.access.scope_labels.specific_people),
    'owner-only': t(($) => $.access.scope_labels.owner_only),
  })[scope]

/**
 * An archived agent is greyed out and loses its status dot. It doesn't get the lock either, even
 * if its visibility is private.
 */
export function NameCell({ row: { agent, isOwnedByMe } }: CellProps) {
  const { t } = useT('agents')
  const isArchived = Boolean(agent.archived_at)
  const isPrivate = agent.visibility === 'private' && !isArchived
  return (
    <CollectionNameCell
      icon={
        <ActorAvatar
          actorType="agent"
          actorId={agent.id}
          size="sm"
          showStatusDot={!isArchived}
          profileLink={false}
          className={cn(isArchived && 'opacity-50 grayscale')}
        />
      }
      title={agent.name}
      titleTooltip={agent.name}
      muted={isArchived}
      badges={
        <>
          {isPrivate && <PrivateLock />}
          {isOwnedByMe && <CollectionTag>{t(($) => $.row.you)}</CollectionTag>}
        </>
      }
      description={agent.description}
    />
  )
}

/**
 * The icon has no text of its own, so the same label is used for the tooltip and, with the role
 * "img", as the name that screen readers announce.
 */
function PrivateLock() {
  const { t } = useT('agents')
  const label = t(($) => $.row.private_tooltip)
  return (
    <DeferredTooltip
      content={label}
      trigger={
        <span role="img" aria-label={label} className="flex-none text-muted-foreground">
          <Lock size={12} />
        </span>
      }
    />
  )
}

/**
 * Only the status column sets `hasIcon`, so the triangle appears once in a row although the
 * runtime column shows the same text. The icon is hidden from screen readers, because the text
 * already says it.
 */
function NeedsRuntime({ hasIcon = false }: { hasIcon?: boolean }) {
  const { t } = useT('agents')
  return (
    <span className="flex min-w-0 items-center gap-1.5 text-warning">
      {hasIcon && <TriangleAlert size={14} aria-hidden className="flex-none" />}
      <span className="truncate">{t(($) => $.row.needs_runtime)}</span>
    </span>
  )
}

/**
 * The order of the checks matters. An archived agent reads as archived even if it has no runtime,
 * and a missing runtime is reported before the presence is looked at, because it is the problem
 * that the viewer can solve.
 */
export function StatusCell({ row: { agent, presence } }: CellProps) {
  const { t } = useT('agents')
  if (agent.archived_at) return t(($) => $.row.archived)
  if (!isAgentRuntimeBound(agent)) return <NeedsRuntime hasIcon />
  // Without presence nothing is known about the agent, so the cell stays empty instead of calling
  // it offline.
  if (!presence) return <CollectionEmptyValue />
  const { dotClass, textClass } = availabilityConfig[presence.availability]
  // Running and queued tasks are counted together: 2 running and 1 queued give 3. At 0 the suffix
  // is left out.
  const taskCount = presence.runningCount + presence.queuedCount
  return (
    <span className="flex min-w-0 items-center gap-1.5">
      <span className={cn('size-1.5 flex-none rounded-full', dotClass)} />
      <span className="truncate">
        <span className={textClass}>{t(($) => $.availability[presence.availability])}</span>
        {taskCount > 0 && ` · ${t(($) => $.row.task_count, { count: taskCount })}`}
      </span>
    </span>
  )
}

/**
 * The ID decides whether there is an owner. The details can be missing even if the ID is set, and
 * then the name is passed as undefined.
 */
export function OwnerCell({ row: { agent, owner } }: CellProps) {
  if (!agent.owner_id) return <CollectionEmptyValue />
  return <ActorWithName type="member" id={agent.owner_id} name={owner?.name} />
}

export function AccessCell({ row: { agent } }: CellProps) {
  const { t } = useT('agents')
  return accessLabel(accessScopeOf(agent), t)
}

/**
 * An agent can be bound to a runtime whose details the row lacks. That gives an empty value and
 * not the warning, because the binding itself exists.
 */
export function RuntimeCell({ row: { agent, runtime } }: CellProps) {
  if (!isAgentRuntimeBound(agent)) return <NeedsRuntime />
  if (!runtime) return <CollectionEmptyValue />
  return (
    <span className="flex min-w-0 items-center gap-1.5">
      <ProviderLogo provider={runtime.provider} className="size-3.5 flex-none" />
      <span className="truncate">{runtimeDisplayLabel(runtime)}</span>
    </span>
  )
}

export function LastActiveCell({ row: { agent, lastActiveDays: days } }: CellProps) {
  const { t } = useT('agents')
  // Compares with undefined instead of testing for a falsy value, because 0 is a valid number of
  // days and means today. A value of 3 gives the text for "days ago" with the count 3. Without any
  // activity, an active agent gets a text that says so and an archived one an empty value.
  if (days === undefined) return agent.archived_at ? <CollectionEmptyValue /> : t(($) => $.last_active.none)
  return days === 0 ? t(($) => $.last_active.today) : t(($) => $.last_active.days_ago, { count: days })
}
