/*
 * Offers the relation types as menu items that each open a modal for the issue. Nothing is written
 * here: a click only puts the modal's name and the issue id into the modal store. The duplicate
 * item, with its separator, depends on the workflow of the issue's project.
 */
import { useIssueStatusOptions } from '@quorvel/core/issue-workflows/use-issue-status-options.ts'
import { workflowAllowsStatus } from '@quorvel/core/issue-workflows/workflow-step.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { DropdownMenuItem, DropdownMenuSeparator } from '@quorvel/ui/components/dropdown-menu.tsx'
import type { ReactNode } from 'react'
import { useModalStore } from '../../modals/modal-store.ts'
import { BlockedByIcon, BlockingIcon, DuplicateIcon } from './relation-icons.tsx'

/** Menu items for the types of relation that can be added to an issue. */
export function IssueRelationTypeItems({ issue }: { issue: Issue }) {
  const { t } = useT('issues')
  // Selects only the function, so that opening or closing a modal does not render these items
  // again while the function stays the same.
  const open = useModalStore((state) => state.open)
  const { workflow } = useIssueStatusOptions(useWorkspaceId(), issue.project_id ?? null, issue.status)
  // The three modals get the same data. They receive the id and not the issue object.
  const data = { issueId: issue.id }
  return (
    <>
      <RelationTypeItem
        icon={<BlockedByIcon />}
        label={t(($) => $.actions.add_blocker)}
        hint={t(($) => $.relations.add_blocker_hint)}
        onClick={() => open('issue-add-blocker', data)}
      />
      <RelationTypeItem
        icon={<BlockingIcon />}
        label={t(($) => $.actions.add_blocking)}
        hint={t(($) => $.relations.add_blocking_hint)}
        onClick={() => open('issue-add-blocking', data)}
      />
      {/* Marking an issue as a duplicate cancels it, so its workflow must have that status. */}
      {workflowAllowsStatus(workflow, 'cancelled') && (
        <>
          <DropdownMenuSeparator />
          <RelationTypeItem
            icon={<DuplicateIcon />}
            label={t(($) => $.actions.mark_duplicate)}
            hint={t(($) => $.relations.mark_duplicate_hint)}
            onClick={() => open('issue-mark-duplicate', data)}
          />
        </>
      )}
    </>
  )
}

interface RelationTypeItemProps {
  icon: ReactNode
  label: string
  hint: string
  onClick: () => void
}

/**
 * The icon is shifted down a little because the items align at the top, next to a label with a
 * hint below it. Label and hint both count towards the accessible name, so a lookup by label has
 * to match part of the name.
 */
const RelationTypeItem = ({ icon, label, hint, onClick }: RelationTypeItemProps) => (
  <DropdownMenuItem onClick={onClick} className="items-start">
    <span className="mt-0.5">{icon}</span>
    <span className="min-w-0">
      {label}
      <span className="block text-caption text-muted-foreground">{hint}</span>
    </span>
  </DropdownMenuItem>
)
