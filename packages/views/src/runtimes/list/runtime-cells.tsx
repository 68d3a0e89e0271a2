/*
 * Provides the cells of a runtime list row: name with badges, health, cost, program version and
 * agents. Several cells first ask whether the runtime is a custom one that is still pending,
 * disabled or failed to register, and only then show the ordinary values. The cost cell loads its
 * own usage data, while the others work from the props they are given. Cells with nothing to show
 * share the same empty placeholder.
 */
import { useViewingTimezone } from '@quorvel/core/auth/use-viewing-timezone.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useCustomPricingStore } from '@quorvel/core/runtimes/custom-pricing-store.ts'
import {
  customRuntimeRegistrationFailure,
  isDisabledCustomRuntime,
  isPendingCustomRuntime,
  isPendingCustomRuntimeWarning,
  pendingRuntimeCommandName,
} from '@quorvel/core/runtimes/pending-runtimes.ts'
import { deriveRuntimeHealth } from '@quorvel/core/runtimes/runtime-health.ts'
import { runtimeRowLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import type { RuntimeWorkload } from '@quorvel/core/runtimes/runtime-workload.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { runtimeUsageOptions } from '@quorvel/core/usage/runtime-usage-queries.ts'
import { pctChange, todayIso } from '@quorvel/core/usage/usage-dates.ts'
import { computeCostInWindow } from '@quorvel/core/usage/usage-sums.ts'
import { AvatarGroup, AvatarGroupCount } from '@quorvel/ui/components/avatar-group.tsx'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { CurrencyNumberFlow } from '@quorvel/ui/components/number-flows.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { useQuery } from '@tanstack/react-query'
import { CircleAlert } from 'lucide-react'
import { useMemo } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { CollectionEmptyValue, CollectionNameCell } from '../../layout/collection-list/collection-cells.tsx'
import { formatUsd } from '../../usage/format-usage.ts'
import { HealthLine } from '../components/health-line.tsx'
import { ProviderLogo } from '../components/provider-logo.tsx'
import { RuntimeListVisibility } from './runtime-list-visibility.tsx'

const badge = 'h-[18px] px-1.5 text-micro'

/**
 * A runtime with a `profile_id` counts as custom, one without as built in.
 */
function RuntimeKindBadge({ runtime }: { runtime: AgentRuntime }) {
  const { t } = useT('runtimes')
  return (
    <Badge variant={runtime.profile_id ? 'outline' : 'secondary'} className={badge}>
      {runtime.profile_id ? t(($) => $.list.badge_custom) : t(($) => $.list.badge_builtin)}
    </Badge>
  )
}

function PendingRuntimeBadge({ runtime }: { runtime: AgentRuntime }) {
  const { t } = useT('runtimes')
  // Runtimes that aren't pending get no second badge. The disabled check comes after this one, so
  // it only chooses the wording and color for a pending runtime.
  if (!isPendingCustomRuntime(runtime)) return null
  const isDisabled = isDisabledCustomRuntime(runtime)
  return (
    <Badge variant={isDisabled ? 'secondary' : 'warning'} className={badge}>
      {isDisabled ? t(($) => $.list.badge_disabled) : t(($) => $.list.badge_registering)}
    </Badge>
  )
}

interface RuntimeNameCellProps {
  runtime: AgentRuntime
  machineTitle: string
  userId: string | null
}

export function RuntimeNameCell({ runtime, machineTitle, userId }: RuntimeNameCellProps) {
  const label = runtimeRowLabel(runtime, machineTitle)
  // The null check keeps a missing user from matching a runtime whose `owner_id` is null as well.
  // Ownership alone isn't enough to edit: the visibility control also stays read-only while the
  // runtime is pending.
  const isOwn = userId !== null && runtime.owner_id === userId
  return (
    <CollectionNameCell
      icon={<ProviderLogo provider={runtime.provider} className="size-4 flex-none" />}
      title={label}
      titleTooltip={label}
      badges={
        // Badges shrink before the name does. Those that don't fit wrap onto a hidden line.
        <span className="-ml-2 flex h-4.5 min-w-0 shrink-9999 flex-wrap gap-2 overflow-hidden before:h-4.5 before:content-['']">
          <RuntimeKindBadge runtime={runtime} />
          <PendingRuntimeBadge runtime={runtime} />
        </span>
      }
      trailing={<RuntimeListVisibility runtime={runtime} canEdit={isOwn && !isPendingCustomRuntime(runtime)} />}
    />
  )
}

interface HealthCellProps {
  runtime: AgentRuntime
  workload: RuntimeWorkload
  now: number
}

/**
 * The order of the checks matters, since each early return hides the states below it: disabled
 * comes before a registration failure, a failure before pending, and the derived health applies
 * only when none of them does.
 */
export function HealthCell({ runtime, workload, now }: HealthCellProps) {
  const { t } = useT('runtimes')
  const { t: ofAgents } = useT('agents')
  const line = 'flex min-w-0 items-center gap-1.5'
  if (isDisabledCustomRuntime(runtime))
    return <span className="truncate text-muted-foreground">{t(($) => $.list.pending_health_disabled)}</span>
  // The failure is the reason as text. The cell shows a general message and keeps the reason in
  // the title.
  const failure = customRuntimeRegistrationFailure(runtime)
  if (failure)
    return (
      <span title={failure} className={cn(line, 'text-destructive')}>
        <CircleAlert size={14} aria-hidden className="flex-none" />
        <span className="truncate">{t(($) => $.list.pending_health_error)}</span>
      </span>
    )
  if (isPendingCustomRuntime(runtime)) {
    // Depends on `now`, so a waiting runtime switches from spinner to warning when the caller
    // passes a later time.
    const isLate = isPendingCustomRuntimeWarning(runtime, now)
    return (
      <span className={cn(line, isLate ? 'text-warning' : 'text-muted-foreground')}>
        {isLate ? <CircleAlert size={14} aria-hidden className="flex-none" /> : <Spinner className="size-3.5" />}
        <span className="truncate">
          {isLate ? t(($) => $.list.pending_health_warning) : t(($) => $.list.pending_health)}
        </span>
      </span>
    )
  }
  const health = deriveRuntimeHealth(runtime, now)
  // Running and queued tasks are added up, so 2 running and 3 queued show as a count of 5.
  const count = workload.runningCount + workload.queuedCount
  // A recently lost runtime still shows its task count. For other health values the count is left
  // out even if tasks are queued.
  const isReachable = health === 'online' || health === 'recently_lost'
  return (
    <HealthLine health={health} lastSeenAt={runtime.last_seen_at}>
      {isReachable && count > 0 && ofAgents(($) => $.row.task_count, { count })}
    </HealthLine>
  )
}

/** The last two weeks and today. */
const COST_CELL_DAYS = 15

/** Shows the estimated cost of the last seven days and the change from the seven days before. */
export function CostCell({ runtimeId, enabled }: { runtimeId: string; enabled: boolean }) {
  const { t } = useT('runtimes')
  const locale = useLocale()
  const tz = useViewingTimezone()
  const pricings = useCustomPricingStore((state) => state.pricings)
  // Not used in the sums directly. As a dependency of the memo it makes them run again when the
  // date changes in the viewing time zone, even if the usage data stays the same.
  const today = todayIso(tz)
  // `enabled` lets the caller hold back the request for a row. Until data arrives, the cell shows
  // the empty placeholder.
  const { data: usage } = useQuery({ ...runtimeUsageOptions(runtimeId, COST_CELL_DAYS, tz), enabled })
  // Both sums read the same usage rows. The last argument shifts the second window back by 7 days,
  // so it ends where the first begins. The zeros only stand in until usage is loaded and aren't
  // displayed.
  const [cost, previous] = useMemo(
    () => (usage ? [computeCostInWindow(usage, 7, tz), computeCostInWindow(usage, 7, tz, 7)] : [0, 0]),
    // oxlint-disable-next-line react/memo-dependencies, react-hooks/exhaustive-deps -- prices and today's date are read inside the sums
    [usage, tz, today, pricings],
  )
  // Catches both missing and empty usage. A runtime with usage rows that cost nothing goes on and
  // shows a zero amount.
  if (!usage?.length) return <CollectionEmptyValue />
  // Undefined leaves out the change altogether, while 0 shows the flat label. A change of 20 reads
  // "↑20%" in the warning color, and -20 reads "↓20%" in the success color, since the arrow
  // replaces the sign.
  const change = pctChange(cost, previous)
  return (
    <span className="flex items-baseline justify-end gap-1.5">
      {change !== undefined && (
        <span
          className={cn(
            'truncate text-caption tabular-nums',
            change > 0 ? 'text-warning' : change < 0 ? 'text-success' : 'text-muted-foreground',
          )}
        >
          {change === 0 ? t(($) => $.list.cost_delta_flat) : `${change > 0 ? '↑' : '↓'}${Math.abs(change)}%`}
        </span>
      )}
      <CurrencyNumberFlow value={cost} locales={locale} aria-label={formatUsd(cost)} />
    </span>
  )
}

/** Shows the version of the agent program, or the reason why the runtime can't register. */
export function CliCell({ runtime }: { runtime: AgentRuntime }) {
  const { t } = useT('runtimes')
  const failure = customRuntimeRegistrationFailure(runtime)
  const command = pendingRuntimeCommandName(runtime)
  if (failure) {
    // The cell has room for the reason only, so the tooltip puts the command in front of it if one
    // is known.
    const whole = command ? `${command}: ${failure}` : failure
    return (
      <TruncatedTooltip content={whole}>
        <span className="block truncate text-destructive">{failure}</span>
      </TruncatedTooltip>
    )
  }
  // A pending runtime shows the command it is to be started with instead of a version, or a note
  // that the command is unknown.
  if (isPendingCustomRuntime(runtime))
    return command ? (
      <TruncatedTooltip content={command}>
        <span className="block truncate font-mono text-caption">{command}</span>
      </TruncatedTooltip>
    ) : (
      <span className="truncate text-muted-foreground">{t(($) => $.list.pending_cli_unknown)}</span>
    )
  // Cloud runtimes show the placeholder even if their metadata holds a version. For the rest, the
  // value must be a non-empty string to be shown.
  const version = runtime.runtime_mode === 'cloud' ? undefined : runtime.metadata?.['version']
  return typeof version === 'string' && version ? (
    <span className="block truncate font-mono text-caption">{version}</span>
  ) : (
    <CollectionEmptyValue />
  )
}

const SHOWN_AGENTS = 3

export function AgentStack({ agentIds }: { agentIds: readonly string[] }) {
  if (agentIds.length === 0) return <CollectionEmptyValue />
  // Zero or negative if all agents fit. With 5 agents, 3 avatars and "+2" appear; with 2 agents
  // this is -1 and no counter is drawn.
  const hidden = agentIds.length - SHOWN_AGENTS
  return (
    <AvatarGroup>
      {agentIds.slice(0, SHOWN_AGENTS).map((id) => (
        <ActorAvatar key={id} actorType="agent" actorId={id} size="sm" enableHoverCard />
      ))}
      {hidden > 0 && <AvatarGroupCount className="size-5">+{hidden}</AvatarGroupCount>}
    </AvatarGroup>
  )
}
