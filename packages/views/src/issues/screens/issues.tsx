import { issueListOptions } from '@quorvel/core/issues/queries/issue-lists.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { CollectionNameCell } from '../../layout/collection-list/collection-cells.tsx'
import { CollectionList } from '../../layout/collection-list/collection-list.tsx'
import type { CollectionColumn } from '../../layout/collection-list/collection-types.ts'
import { PriorityIcon } from '../components/glyphs/priority-icon.tsx'
import { StatusName } from '../components/glyphs/status-name.tsx'

const columns: CollectionColumn<Issue>[] = [
  {
    key: 'issue',
    cell: ({ identifier, title, priority }) => (
      <CollectionNameCell
        icon={
          <>
            <PriorityIcon priority={priority} />
            <span className="w-16 flex-none text-muted-foreground tabular-nums">{identifier}</span>
          </>
        }
        title={title}
      />
    ),
  },
  {
    key: 'assignee',
    align: 'end',
    cell: ({ assignee_type: type, assignee_id: id }) =>
      type &&
      id && (
        <ActorAvatar actorType={type} actorId={id} size="xs" showStatusDot enableHoverCard hoverCardVariant="live" />
      ),
  },
]

// placeholder: the issues of the workspace as list, board and table, all of them
export default function IssuesScreen() {
  const { t } = useT('issues')
  const paths = useWorkspacePaths()
  const { data: issues, isPending } = useQuery(issueListOptions(useWorkspaceId()))
  const groups = useMemo(
    () =>
      [...Map.groupBy(issues ?? [], ({ status }) => status)].map(([status, rows]) => ({
        key: status,
        label: (
          <span className="flex items-center gap-2">
            <StatusName status={status} />
          </span>
        ),
        rows,
      })),
    [issues],
  )
  return (
    <div className="flex h-full flex-col">
      <CollectionList
        label={t(($) => $.views.builtin.all_issues)}
        columns={columns}
        groups={groups}
        loading={isPending}
        getRowId={({ id }) => id}
        getRowHref={({ identifier }) => paths.issueDetail(identifier)}
        getRowTitle={({ title }) => title}
      />
    </div>
  )
}
