import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useMemo } from 'react'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import { CollectionNameCell } from '../../../layout/collection-list/collection-cells.tsx'
import { CollectionList } from '../../../layout/collection-list/collection-list.tsx'
import type { CollectionColumn } from '../../../layout/collection-list/collection-types.ts'
import { PriorityIcon } from '../../components/glyphs/priority-icon.tsx'
import { StatusName } from '../../components/glyphs/status-name.tsx'
import type { IssueViewProps } from '../../utils/view/issue-view-props.ts'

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

// placeholder: the list with groups that fold, rows that can be dragged, and all that a row tells of its issue
export function GroupedList({ issues, visibleStatuses, statusPagination }: IssueViewProps) {
  const { t } = useT('issues')
  const paths = useWorkspacePaths()
  const groups = useMemo(() => {
    const byStatus = Map.groupBy(issues, ({ status }) => status)
    return visibleStatuses.flatMap((status) => {
      const rows = byStatus.get(status)
      if (!rows) return []
      const label = (
        <span className="flex items-center gap-2">
          <StatusName status={status} />
        </span>
      )
      return { key: status, label, count: statusPagination.get(status)?.total, rows }
    })
  }, [issues, visibleStatuses, statusPagination])
  const next = visibleStatuses.map((status) => statusPagination.get(status)).find((branch) => branch?.hasMore)
  return (
    <CollectionList
      label={t(($) => $.views.builtin.all_issues)}
      columns={columns}
      groups={groups}
      hasMore={next !== undefined}
      loadingMore={next?.isFetching}
      onLoadMore={next?.loadMore}
      getRowId={({ id }) => id}
      getRowHref={({ identifier }) => paths.issueDetail(identifier)}
      getRowTitle={({ title }) => title}
    />
  )
}
