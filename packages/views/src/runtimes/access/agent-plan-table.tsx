/*
 * Renders one row per affected agent, for the dialog that deletes a runtime. The table reads the
 * workspace's presence map once and hands each row its own entry, while an owner's name is looked
 * up inside the row from the member list. Each cell component turns a missing or unmatched value
 * into a readable fallback, so a row can be drawn before presence or members have loaded. Nothing
 * here changes data: the agents come in as a prop and are shown in the order given.
 */
import type { AgentPresenceDetail } from '@quorvel/core/agents/presence.ts'
import { useWorkspacePresenceMap } from '@quorvel/core/agents/use-agent-presence.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AffectedAgent } from '@quorvel/core/runtimes/active-agents-conflict.ts'
import { memberListOptions, useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { Globe, Lock } from 'lucide-react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { ActorMark } from '../../actors/actor-mark.tsx'
import { availabilityConfig, workloadConfig } from '../../agents/components/presence-display.ts'

/**
 * Truncation needs a bounded width, which is why the cell has a maximum. Inside it, the flex line
 * needs min-w-0, since a flex item otherwise refuses to shrink below its content and a long name
 * would not be cut off.
 */
const cell = 'max-w-44 truncate px-3 py-2 align-middle'
const line = 'flex min-w-0 items-center gap-1.5'

/** Lists the agents that would lose access to their runtime. */
export function AgentPlanTable({ agents, wsId }: { agents: readonly AffectedAgent[]; wsId: string }) {
  const { t } = useT('runtimes')
  const { byAgent } = useWorkspacePresenceMap(wsId)
  // The order must match the order of the cells in each row below, because nothing else ties a
  // heading to its column. The literal types from "as const" let the template key header_... be
  // checked against the translations.
  const headers = ['agent', 'owner', 'status', 'visibility', 'model'] as const
  return (
    <div className="max-h-72 overflow-auto rounded-card border border-surface-border">
      <table className="w-full text-label font-normal">
        <thead className="sticky top-0 bg-surface-sunken text-left text-caption text-muted-foreground">
          <tr>
            {headers.map((name) => (
              <th key={name} scope="col" className="px-3 py-1.5 font-normal">
                {t(($) => $.detail.delete_dialog.cascade.table[`header_${name}`])}
              </th>
            ))}
          </tr>
        </thead>
        <tbody className="[&>tr]:border-t [&>tr]:border-surface-border">
          {agents.map((agent) => (
            <tr key={agent.id}>
              <td className={cell}>
                <span className={line}>
                  <ActorAvatar
                    actorType="agent"
                    actorId={agent.id}
                    name={agent.name}
                    size="sm"
                    enableHoverCard
                    profileLink={false}
                  />
                  <span className="truncate">{agent.name}</span>
                </span>
              </td>
              <td className={cell}>
                <OwnerCell ownerId={agent.owner_id} wsId={wsId} />
              </td>
              <td className={cell}>
                <PresenceCell detail={byAgent.get(agent.id)} />
              </td>
              <td className={cell}>
                <VisibilityCell visibility={agent.visibility} />
              </td>
              <td className={cell}>
                {agent.model || (
                  <span className="text-muted-foreground">
                    {t(($) => $.detail.delete_dialog.cascade.table.model_unset)}
                  </span>
                )}
              </td>
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  )
}

/**
 * Runs once per row, but every row passes the same wsId and so uses the same query, which TanStack
 * Query serves from one cache entry.
 */
function OwnerCell({ ownerId, wsId }: { ownerId: string | null | undefined; wsId: string }) {
  const { t } = useT('runtimes')
  const { userId } = useCurrentMember(wsId)
  const { data: members = [] } = useQuery(memberListOptions(wsId))
  // An agent without an owner, an owner who is not in the member list, and a list that is still
  // loading all end up as undefined here and show the same "unassigned" text.
  const owner = ownerId ? members.find(({ user_id }) => user_id === ownerId) : undefined
  if (!owner) return t(($) => $.detail.delete_dialog.cascade.table.owner_unassigned)
  return (
    <span className={line}>
      <ActorMark actorType="member" actorId={owner.user_id} name={owner.name} size="sm" />
      <span className="truncate">
        {owner.user_id === userId ? t(($) => $.detail.delete_dialog.cascade.table.owner_self) : owner.name}
      </span>
    </span>
  )
}

function PresenceCell({ detail }: { detail: AgentPresenceDetail | undefined }) {
  const { t } = useT('runtimes')
  // The map has no entry for this agent. This must be handled before the destructuring below,
  // which would throw on undefined.
  if (!detail)
    return (
      <span className="text-muted-foreground">{t(($) => $.detail.delete_dialog.cascade.table.presence_unknown)}</span>
    )
  const { availability, workload, runningCount, queuedCount } = detail
  const { dotClass, textClass } = availabilityConfig[availability]
  const { icon: Icon } = workloadConfig[workload]
  // Text for the counter behind the workload label. With 2 running and 3 queued, "working" gives
  // "2 +3q", and with nothing queued just "2"; "queued" with 3 waiting gives "3". The empty string
  // for "idle" is falsy, so the counter is left out, whereas a "0" would still be drawn because it
  // is a non-empty string.
  const counts = {
    idle: '',
    working: queuedCount > 0 ? `${runningCount} +${queuedCount}q` : String(runningCount),
    queued: String(queuedCount),
  }[workload]
  return (
    <span className={cn(line, textClass)}>
      <span className={cn('size-2 flex-none rounded-full', dotClass)} />
      {workload !== 'idle' && <Icon className="size-3.5 flex-none" />}
      {t(($) => $.detail.delete_dialog.cascade.table[`workload_${workload}`])}
      {counts && <span className="font-mono text-caption tabular-nums">{counts}</span>}
    </span>
  )
}

function VisibilityCell({ visibility }: { visibility: string | undefined }) {
  const { t } = useT('runtimes')
  // Both shared values get the same icon and the same label. Anything else, including undefined,
  // is shown as private.
  const isShared = visibility === 'public' || visibility === 'workspace'
  const Icon = isShared ? Globe : Lock
  return (
    <span className={line}>
      <Icon size={14} aria-hidden className="flex-none text-muted-foreground" />
      {isShared
        ? t(($) => $.detail.delete_dialog.cascade.table.visibility_workspace)
        : t(($) => $.detail.delete_dialog.cascade.table.visibility_private)}
    </span>
  )
}
