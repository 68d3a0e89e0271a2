import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { useMemo, useRef } from 'react'
import { useOpenIssueContextMenu } from '../../../context-menu/issue-context-menu.ts'
import { confirmOrWrite } from '../../actions/confirm-or-write.ts'
import { useRunRules } from '../../actions/use-run-rules.ts'
import { keepSelection, useIssuePeekClick } from '../../peek/issue-click.ts'
import { useIssuePeekActions, useIssuePeekColumns } from '../../peek/peek-contexts.ts'
import { useIssueSurfaceSelectionApi } from '../context/selection.tsx'
import { useIssueSurfaceActionsOptional } from '../context/surface-actions.tsx'
import { rangeInColumn } from '../cursor/column-range.ts'
import type { IssuePageActions } from './page-facts.ts'

export function usePageActions(): IssuePageActions {
  const rules = useRunRules()
  const { t } = useT('issues')
  const paths = useWorkspacePaths()
  const click = useIssuePeekClick()
  const togglePeek = useIssuePeekActions()?.toggle ?? null
  const openMenu = useOpenIssueContextMenu()
  const updateIssue = useIssueSurfaceActionsOptional()?.updateIssue
  const isGuest = useIsGuest(useWorkspaceId())
  const selection = useIssueSurfaceSelectionApi()
  const columns = useLatest(useIssuePeekColumns())
  const lastSelected = useRef<string>(undefined)
  return useMemo(
    () => ({
      linkOf: (issue) => ({
        href: paths.issueDetail(issueRouteRef(issue)),
        newTabTitle: issue.identifier,
        onMouseDown: keepSelection,
        onClick: (event) => void click(issue, event),
      }),
      togglePeek,
      handleIssueSelection(id, isRange) {
        const range = isRange && lastSelected.current && rangeInColumn(columns.current ?? [], lastSelected.current, id)
        if (range) selection.getState().select(range)
        else selection.getState().toggle(id)
        lastSelected.current = id
      },
      openMenu: (issue, event) => openMenu?.(issue, event),
      change:
        updateIssue === undefined || isGuest
          ? null
          : (issue, patch) =>
              confirmOrWrite([issue], patch, rules, (updates) =>
                updateIssue(issue.id, updates, { errorMessage: t(($) => $.card.update_failed) }),
              ),
    }),
    [paths, click, togglePeek, openMenu, updateIssue, isGuest, rules, t, selection, columns],
  )
}
