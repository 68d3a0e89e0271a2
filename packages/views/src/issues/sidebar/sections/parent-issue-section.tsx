/*
 * Renders the parent of an issue as a single linked row in a collapsible sidebar section. The
 * parent is looked up by its id in the current workspace, and the section renders nothing while
 * that lookup gives no issue. The header carries the button that detaches the parent, which guests
 * don't get, and the row below leads to the parent's own page.
 */
import { useIssue } from '@quorvel/core/issues/refs/use-issue.ts'
import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Unlink } from 'lucide-react'
import { useState } from 'react'
import { AppLink } from '../../../navigation/app-link.tsx'
import { useIssueActions } from '../../actions/use-issue-actions.ts'
import { WorkspaceStatusIcon } from '../../glyphs/workspace-status-icon.tsx'
import { IssueSidebarCollapsible } from '../issue-sidebar-frame.tsx'
import { IssueSidebarSectionHeader } from '../issue-sidebar-section-header.tsx'

interface ParentIssueSectionProps {
  issue: Issue
  /**
   * Id of the parent to look up, which the caller passes separately from the issue.
   */
  parentId: string
}

/** Sidebar section with the parent issue. */
export function ParentIssueSection({ issue, parentId }: ParentIssueSectionProps) {
  const { t } = useT('issues')
  const ws = useWorkspaceId()
  const isGuest = useIsGuest(ws)
  const paths = useWorkspacePaths()
  // Local state that starts expanded, so a new mount forgets an earlier collapse.
  const [open, setOpen] = useState(true)
  const parent = useIssue(ws, parentId)
  // Bound to the child issue, not to the parent: the link is removed from the child's side.
  const { removeParent } = useIssueActions(issue)
  // Has to stay below the hooks, because React needs the same hooks to run on each render, whether
  // or not the parent has been found.
  if (!parent) return null
  return (
    <section>
      <IssueSidebarSectionHeader
        title={t(($) => $.detail.section_parent_issue)}
        open={open}
        onOpenChange={setOpen}
        actions={
          !isGuest && (
            <IconButton size="icon-xs" label={t(($) => $.actions.remove_parent_issue)} onClick={removeParent}>
              <Unlink />
            </IconButton>
          )
        }
      />
      <IssueSidebarCollapsible open={open}>
        <AppLink
          href={paths.issueDetail(issueRouteRef(parent))}
          newTabTitle={parent.identifier}
          className="mx-3 flex h-8 items-center gap-2 rounded-sm px-2 text-label font-normal hover:bg-surface-hover"
        >
          <WorkspaceStatusIcon status={parent.status} className="size-3.5" />
          <span translate="no" className="flex-none font-mono text-caption text-muted-foreground">
            {parent.identifier}
          </span>
          <span className="truncate">{parent.title}</span>
        </AppLink>
      </IssueSidebarCollapsible>
    </section>
  )
}
