/*
 * Turns a list of runtimes into table rows and renders them in a CollectionList. The row hook
 * joins the runtimes with the workspace's agents, tasks, members and profiles, and decides per row
 * whether the current user may delete it. The columns then read from those joined rows, while the
 * link, the title and the row menu are worked out from the same row object. Rows don't wait for
 * the queries: missing data leaves gaps that fill in as each query answers. Row ids have to stay
 * stable across registration, because open dialogs live inside a row's menu.
 */
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { agentTaskSnapshotOptions } from '@quorvel/core/agents/agent-lists.ts'
import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
import type { RuntimeProfile } from '@quorvel/core/api/endpoints/runtimes.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { isPendingCustomRuntime } from '@quorvel/core/runtimes/pending-runtimes.ts'
import { isRuntimeUsableForUser } from '@quorvel/core/runtimes/runtime-access.ts'
import { runtimeRowLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import { runtimeProfileListOptions } from '@quorvel/core/runtimes/runtime-profiles.ts'
import {
  buildWorkloadIndex,
  EMPTY_RUNTIME_WORKLOAD,
  type RuntimeWorkload,
} from '@quorvel/core/runtimes/runtime-workload.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { memberListOptions, useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { ActorWithName } from '../../actors/actor-with-name.tsx'
import { CollectionEmptyValue } from '../../layout/collection-list/collection-cells.tsx'
import { CollectionList } from '../../layout/collection-list/collection-list.tsx'
import type { CollectionColumn } from '../../layout/collection-list/collection-types.ts'
import { RateLimitCell } from '../rate-limits/rate-limit-cell.tsx'
import { AgentStack, CliCell, CostCell, HealthCell, RuntimeNameCell } from './runtime-cells.tsx'
import { RuntimeRowMenu } from './runtime-row-menu.tsx'

/**
 * One runtime with the data its cells and menu need, so that they don't look it up again. The
 * profile is undefined for a runtime without one, but also while the profiles are loading or if
 * the list lacks it.
 */
export interface RuntimeListRow {
  runtime: AgentRuntime
  profile: RuntimeProfile | undefined
  ownerMember: Member | undefined
  workload: RuntimeWorkload
  canDelete: boolean
}

interface RuntimeListProps {
  /** Includes custom runtimes that have not registered yet. */
  runtimes: readonly AgentRuntime[]
  /** The current time in milliseconds. */
  now: number
  runtimeHref?: (runtimeId: string) => string
  /** The machine's name, which is omitted from the names of its runtimes. */
  machineTitle?: string
}

/**
 * Joins by id through maps built once per query result, so each row costs a few lookups instead of
 * a scan of every list. A custom runtime can't be deleted until its profile has loaded.
 */
function useRuntimeRows(runtimes: readonly AgentRuntime[]): RuntimeListRow[] {
  const ws = useWorkspaceId()
  const { userId, role } = useCurrentMember(ws)
  const { data: agents } = useQuery(agentListOptions(ws))
  const { data: tasks } = useQuery(agentTaskSnapshotOptions(ws))
  const { data: members } = useQuery(memberListOptions(ws))
  const { data: profiles } = useQuery(runtimeProfileListOptions(ws))
  // Until both queries have answered, the missing list counts as empty, and runtimes without an
  // entry fall back to EMPTY_RUNTIME_WORKLOAD.
  const workloads = useMemo(() => buildWorkloadIndex(agents ?? [], tasks ?? []), [agents, tasks])
  const membersById = useMemo(() => new Map(members?.map((member) => [member.user_id, member])), [members])
  const profilesById = useMemo(() => new Map(profiles?.map((profile) => [profile.id, profile])), [profiles])
  return useMemo(() => {
    const isAdmin = isAdminRole(role)
    return runtimes.map((runtime) => {
      const profile = profilesById.get(runtime.profile_id ?? '')
      // Without the null check, a runtime whose owner_id is null would count as the user's own
      // while userId is null.
      const isOwn = userId !== null && runtime.owner_id === userId
      // Deleting a custom runtime means deleting its profile, so it takes an admin and a loaded
      // profile; owning the runtime isn't enough. Any other runtime can be deleted by an admin or
      // its owner, unless it is pending. For example, a member who isn't an admin gets true for an
      // ordinary registered runtime of their own, but false for a custom one.
      return {
        runtime,
        profile,
        ownerMember: membersById.get(runtime.owner_id ?? ''),
        workload: workloads.get(runtime.id) ?? EMPTY_RUNTIME_WORKLOAD,
        canDelete: runtime.profile_id
          ? isAdmin && profile !== undefined
          : !isPendingCustomRuntime(runtime) && (isAdmin || isOwn),
      }
    })
  }, [runtimes, workloads, membersById, profilesById, userId, role])
}

/** A table of the runtimes of one machine, or of custom runtimes that belong to no machine yet. */
export function RuntimeList({ runtimes, now, runtimeHref, machineTitle = '' }: RuntimeListProps) {
  const { t } = useT('runtimes')
  const paths = useWorkspacePaths()
  const rows = useRuntimeRows(runtimes)
  const { userId } = useCurrentMember(useWorkspaceId())
  // Counts distinct owners and skips runtimes without one. Owners "mira", "mira" and null give a
  // size of 1 and no owner column; "mira" and "noah" give 2 and show it.
  const hasOwners = new Set(runtimes.flatMap(({ owner_id }) => owner_id || [])).size > 1
  // The health cells close over the current time, so it has to be a dependency; otherwise they
  // would keep judging by an old one.
  const columns = useMemo((): CollectionColumn<RuntimeListRow>[] => {
    // Decides only whether the limit and cost cells are enabled. The columns themselves stay, so
    // runtimes with and without access can share a table.
    const canReadUsage = (runtime: AgentRuntime) => isRuntimeUsableForUser(runtime, userId)
    return [
      {
        key: 'name',
        header: t(($) => $.list.col_runtime),
        width: 192,
        cell: ({ runtime }) => <RuntimeNameCell runtime={runtime} machineTitle={machineTitle} userId={userId} />,
      },
      {
        key: 'health',
        header: t(($) => $.list.col_health),
        // Narrower if there is also a column for the owner.
        width: hasOwners ? 128 : 208,
        core: true,
        cell: ({ runtime, workload }) => <HealthCell runtime={runtime} workload={workload} now={now} />,
      },
      ...(hasOwners
        ? [
            {
              key: 'owner',
              header: t(($) => $.list.col_owner),
              width: 104,
              cell: ({ ownerMember: owner }: RuntimeListRow) =>
                owner ? (
                  <ActorWithName type="member" id={owner.user_id} name={owner.name} size="sm" />
                ) : (
                  <CollectionEmptyValue />
                ),
            },
          ]
        : []),
      {
        key: 'agents',
        header: t(($) => $.list.col_agents),
        width: 60,
        cell: ({ workload }) => <AgentStack agentIds={workload.agentIds} />,
      },
      {
        key: 'rate_limits',
        header: t(($) => $.list.col_rate_limits),
        width: 88,
        cell: ({ runtime }) =>
          isPendingCustomRuntime(runtime) ? (
            <CollectionEmptyValue />
          ) : (
            <RateLimitCell runtime={runtime} enabled={canReadUsage(runtime)} />
          ),
      },
      {
        key: 'cost',
        header: t(($) => $.list.col_cost),
        width: 92,
        align: 'end',
        cell: ({ runtime }) =>
          isPendingCustomRuntime(runtime) ? (
            <CollectionEmptyValue />
          ) : (
            <CostCell runtimeId={runtime.id} enabled={canReadUsage(runtime)} />
          ),
      },
      {
        key: 'cli',
        header: t(($) => $.list.col_cli),
        width: 68,
        cell: ({ runtime }) => <CliCell runtime={runtime} />,
      },
    ]
  }, [t, machineTitle, userId, now, hasOwners])

  // A pending runtime has no page to open, so its row gets no link. Otherwise the caller's
  // runtimeHref wins over the default detail path. The row and its menu both use this function, so
  // they lead to the same place.
  const hrefOf = ({ runtime }: RuntimeListRow) =>
    isPendingCustomRuntime(runtime) ? null : (runtimeHref ?? paths.runtimeDetail)(runtime.id)
  return (
    <CollectionList
      label={t(($) => $.list.col_runtime)}
      embedded
      // Aligns the text in the rows with the heading above the list.
      className="-ml-4"
      columns={columns}
      rows={rows}
      // A custom runtime keeps its row, and the form opened from it, when the machine's daemon registers it.
      getRowId={({ runtime }) => runtime.profile_id || runtime.id}
      getRowHref={hrefOf}
      getRowTitle={({ runtime }) => runtimeRowLabel(runtime, machineTitle)}
      {...(rows.some(({ canDelete }) => canDelete) && {
        // The property is left out altogether if no row can be deleted. If at least one can, the
        // other rows yield false here and get no menu content.
        rowMenu: (row: RuntimeListRow) => row.canDelete && <RuntimeRowMenu row={row} href={hrefOf(row)} />,
      })}
    />
  )
}
