/*
 * Lets admins manage the issue statuses of a workspace, either as a settings tab or as a section
 * embedded in another page. Depending on the query it shows a failure, a loading message or one
 * section for each category. It also holds the state of the dialogs for editing, archiving and
 * inspecting a status, which the rows open through callbacks. Other members see the same list with
 * a notice and without controls.
 */
import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { ALL_STATUSES } from '@quorvel/core/issues/status-category.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { IssueStatus, IssueStatusCategory } from '@quorvel/core/types/issue.ts'
import { useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { Label } from '@quorvel/ui/components/label.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { useId, useState, type ReactNode } from 'react'
import { SettingsLoadFailure } from '../settings/blocks/settings-load-failure.tsx'
import { SettingsReadOnlyNotice } from '../settings/blocks/settings-read-only-notice.tsx'
import { SettingsTab } from '../settings/blocks/settings-tab.tsx'
import { useRecordDialog } from '../settings/catalog/use-record-dialog.ts'
import { ArchiveStatusDialog } from './archive-status-dialog.tsx'
import { CategorySection } from './category-section.tsx'
import { StatusEditorDialog } from './status-editor-dialog.tsx'
import { StatusIssueInspection } from './status-issue-inspection.tsx'

interface IssueStatusesTabProps {
  /** Renders the statuses as a section with this title instead of a settings tab. */
  embedded?: { title: string }
  /** Returns the number of workflows that use a status. If set, the rows also show the keys of the statuses. */
  workflowUsage?: (statusKey: string) => number
}

/**
 * The id of the embedded section, whose scroll margin leaves some space above it when the page
 * scrolls there.
 */
export const STATUS_LIBRARY_ID = 'status-library'

/** Manages the statuses of the workspace's issues, grouped by category. */
export function IssueStatusesTab({ embedded, workflowUsage }: IssueStatusesTabProps) {
  const { t } = useT('settings')
  const ws = useWorkspaceId()
  const { role } = useCurrentMember(ws)
  const canManage = isAdminRole(role)
  const catalog = useIssueStatuses(ws)
  const [showsArchived, setShowsArchived] = useState(false)
  // Keeps its value after the dialog has closed. This does no harm when editing, because the form
  // prefers the category of the edited status.
  const [newCategory, setNewCategory] = useState<IssueStatusCategory>()
  // Calling openDialog without a status starts a new one. Calling it with a status edits that one.
  const { openDialog, edited, dialog } = useRecordDialog(catalog.statuses)
  // This state and the next hold the status as it was at the click, not its id, so later changes
  // of the list don't reach them.
  const [archived, setArchived] = useState<IssueStatus>()
  const [inspected, setInspected] = useState<IssueStatus>()

  // Counts custom statuses only. One active and two archived ones give 2, and at 0 the switch
  // isn't shown.
  const archivedCount = catalog.statuses.filter((entry) => !entry.is_system && entry.archived_at).length
  const toggle = archivedCount > 0 && (
    <ArchivedSwitch count={archivedCount} checked={showsArchived} onChange={setShowsArchived} />
  )
  // The archive dialog can lead here too, so it is closed first. Otherwise both dialogs would be
  // open at once. React applies both updates in one render.
  const inspect = (status: IssueStatus) => {
    setArchived(undefined)
    setInspected(status)
  }
  // The notice is held back while the role is null, so that an admin doesn't see it before the
  // role is known. The key of each section contains the workspace, so an unsaved order or a busy
  // state doesn't carry over to another workspace.
  const list = (
    <>
      {role !== null && !canManage && <SettingsReadOnlyNotice wsId={ws} />}
      {embedded && toggle && <div className="mt-3 flex justify-end">{toggle}</div>}
      {catalog.isError ? (
        <SettingsLoadFailure text={t(($) => $.issue_statuses.load_failed)} onRetry={() => void catalog.retry()} />
      ) : catalog.isPending ? (
        <div role="status" className="mt-3 rounded-card border border-surface-border p-6 text-muted-foreground">
          {t(($) => $.issue_statuses.loading)}
        </div>
      ) : (
        <div className="mt-3 overflow-hidden rounded-card border border-surface-border bg-surface divided">
          {ALL_STATUSES.map((category) => (
            <CategorySection
              key={`${ws}:${category}`}
              category={category}
              showsArchived={showsArchived}
              canManage={canManage}
              workflowUsage={workflowUsage}
              onAdd={() => {
                // Is set together with opening the dialog, because the form takes its first values
                // when it mounts.
                setNewCategory(category)
                openDialog()
              }}
              onEdit={openDialog}
              onArchive={setArchived}
              onInspect={inspect}
            />
          ))}
        </div>
      )}
      <StatusEditorDialog {...dialog} status={edited} category={newCategory} />
      <ArchiveStatusDialog status={archived} onClose={() => setArchived(undefined)} onInspect={inspect} />
      <StatusIssueInspection status={inspected} onClose={() => setInspected(undefined)} />
    </>
  )
  // The embedded form has no area for actions, so there the switch is part of the list. In the
  // settings tab it is passed as an action instead.
  if (embedded)
    return (
      <section id={STATUS_LIBRARY_ID} className="mt-8 scroll-mt-4">
        <h2 className="text-title-sm">{embedded.title}</h2>
        {list}
      </section>
    )
  return (
    <SettingsTab
      title={t(($) => $.page.tabs.issue_statuses)}
      scope="workspace"
      description={canManage && t(($) => $.issue_statuses.reorder_hint)}
      actions={toggle}
    >
      {list}
    </SettingsTab>
  )
}

interface ArchivedSwitchProps {
  count: number
  checked: boolean
  onChange: (checked: boolean) => void
}

function ArchivedSwitch({ count, checked, onChange }: ArchivedSwitchProps): ReactNode {
  const { t } = useT('settings')
  // A generated id connects the label with its switch and stays unique if the component is on the
  // page twice.
  const id = useId()
  return (
    <span className="flex items-center gap-2">
      <Label htmlFor={id} className="font-normal text-muted-foreground">
        {t(($) => $.issue_statuses.show_archived, { count })}
      </Label>
      <Switch id={id} size="sm" checked={checked} onCheckedChange={onChange} />
    </span>
  )
}
