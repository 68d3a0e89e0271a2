import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { NO_PROJECT_SIDEBAR_SOURCE } from '@quorvel/core/issues/keys.ts'
import { NO_PROJECT_ORDER_ID } from '@quorvel/core/issues/surface/sidebar/project-rows.ts'
import {
  NO_PROJECT_FACET_KEY,
  noProjectCountRequest,
  noProjectSidebarRequest,
} from '@quorvel/core/issues/surface/sidebar/row-requests.ts'
import type { SidebarIssueSettings } from '@quorvel/core/issues/surface/sidebar/settings.ts'
import { issueTableFacetsOptions } from '@quorvel/core/issues/surface/table-options.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { IssueTableFacets } from '@quorvel/core/types/issue-table.ts'
import type { IssueStatus } from '@quorvel/core/types/issue.ts'
import { useQuery } from '@tanstack/react-query'
import { FolderMinus } from 'lucide-react'
import { memo, useCallback, useMemo, useRef } from 'react'
import { openCreateIssueWithPreference } from '../../../../issues/create/open-create-issue.ts'
import { useTreeExpansion } from '../../tree/row-issues.tsx'
import { RowAddButton, RowTrailing } from '../../tree/row-trailing.tsx'
import { TreeToggleRow } from '../../tree/tree-row.tsx'
import { ProjectTreeIssues, usePrefetchProjectIssues } from './project-tree-issues.tsx'
import { treeDragMarks } from './project-tree-drag.tsx'

interface NoProjectTreeItemProps {
  wsId: string
  userId: string | undefined
  showCount: boolean
  issueSettings: SidebarIssueSettings
  activeIssueId: string | null
  openIssueId: string | null
  located: boolean
}

const source = NO_PROJECT_SIDEBAR_SOURCE

/** The row for issues without a project. It has no page, so a click only expands it. */
export const NoProjectTreeItem = memo(function NoProjectTreeItem({
  wsId,
  userId,
  showCount,
  issueSettings,
  activeIssueId,
  openIssueId,
  located,
}: NoProjectTreeItemProps) {
  const { t } = useT('layout')
  const expansion = useTreeExpansion(source)
  const toggle = useRef<HTMLButtonElement>(null)
  const request = useCallback(
    (statuses: readonly IssueStatus[]) => noProjectSidebarRequest(issueSettings, statuses, userId),
    [issueSettings, userId],
  )
  return (
    <li>
      <TreeToggleRow
        {...treeDragMarks(NO_PROJECT_ORDER_ID)}
        ref={toggle}
        label={t(($) => $.panels.work.no_project)}
        icon={<FolderMinus />}
        located={located}
        {...expansion}
        onPrefetch={usePrefetchProjectIssues(wsId, source, request)}
        trailing={
          <RowTrailing count={useNoProjectCount(wsId, showCount)}>
            <RowAddButton
              label={t(($) => $.panels.work.new_issue_no_project)}
              onClick={() => openCreateIssueWithPreference({ project_id: null })}
            />
          </RowTrailing>
        }
      />
      <ProjectTreeIssues
        expansion={expansion}
        control={toggle}
        wsId={wsId}
        source={source}
        request={request}
        activeIssueId={activeIssueId}
        openIssueId={openIssueId}
      />
    </li>
  )
})

const countIn = ({ facets }: IssueTableFacets) =>
  facets.flatMap(({ values }) => values).find(({ key }) => key === NO_PROJECT_FACET_KEY)?.count ?? 0

function useNoProjectCount(wsId: string, isShown: boolean): number {
  const { statuses, isLoaded } = useIssueStatuses(wsId)
  const request = useMemo(() => noProjectCountRequest(statuses), [statuses])
  const isRead = isShown && isLoaded
  const { data = 0 } = useQuery({ ...issueTableFacetsOptions(wsId, request), enabled: isRead, select: countIn })
  return isRead ? data : 0
}
