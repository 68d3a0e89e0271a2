/*
 * Handles the two ways out of a workspace. Each goes from a button to a dialog, then past a check
 * for unsaved text, and only then to the request. Leaving moves to another workspace first and
 * sends the request afterwards, while deleting moves away only once the server has agreed. One
 * state holds which dialog is open and another which request is running, because the delete dialog
 * stays open during its request.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { paths } from '@quorvel/core/paths/workspace-paths.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { useDeleteWorkspace, useLeaveWorkspace } from '@quorvel/core/workspace/workspace-mutations.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { askBeforeDiscarding } from '@quorvel/ui/lib/typed-text.ts'
import { useState } from 'react'
import { Confirm } from '../../modals/confirm.tsx'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { useWorkspaceList } from '../../workspace/use-workspace-list.ts'
import { SettingsCard } from '../blocks/settings-card.tsx'
import { SettingsRow } from '../blocks/settings-row.tsx'
import { SettingsSection } from '../blocks/settings-section.tsx'
import { DeleteWorkspaceDialog } from './delete-workspace-dialog.tsx'

interface WorkspaceExitsProps {
  workspace: Workspace
  isOwner: boolean
}

/** Buttons for leaving the workspace and, for owners, deleting it. */
export function WorkspaceExits({ workspace, isOwner }: WorkspaceExitsProps) {
  const { t } = useT('settings')
  const report = useReportedChange()
  const { push } = useNavigation()
  const { workspaces } = useWorkspaceList()
  // The async variants return a promise, which gives `report` an outcome to wait for.
  const { mutateAsync: leaveWorkspace } = useLeaveWorkspace()
  const { mutateAsync: deleteWorkspace } = useDeleteWorkspace()
  // The request that is running, or undefined. Either value disables both buttons on the page, so
  // the two requests can't be started side by side from there.
  const [action, setAction] = useState<'leave' | 'delete-workspace'>()
  // A single value for both dialogs, so they can't be open together.
  const [open, setOpen] = useState<'leave' | 'delete-workspace'>()
  const { id, name } = workspace

  /**
   * Opens another workspace. If there is none, the window offers to create one as soon as this one is gone from the
   * list.
   */
  const navigateAwayFromCurrentWorkspace = () => {
    // Takes the first workspace with a different id. The current one has to be skipped because
    // leaving calls this before the request, when the list can still contain it.
    const other = workspaces.find((candidate) => candidate.id !== id)
    if (other) push(paths.workspace(other.slug).issues())
  }
  const leave = async () => {
    setAction('leave')
    navigateAwayFromCurrentWorkspace() // closes this page, so nothing below may depend on it
    await report(
      () => leaveWorkspace(id),
      t(($) => $.workspace.toast_leave_failed),
    )
    // Matters when there was no other workspace to open: the page is then still here, and after a
    // refusal its buttons must work again.
    setAction(undefined)
  }
  const handleLeaveWorkspace = () => {
    setOpen(undefined)
    // A true result means that the question about unsaved text now decides, and that `leave` runs
    // from its callback. Calling it here as well would send the request twice.
    if (!askBeforeDiscarding(() => void leave(), 'workspace')) void leave()
  }
  const deleteNow = async () => {
    setAction('delete-workspace')
    // False after a refusal. The dialog then stays open with the typed name, so the user can try
    // again.
    const isDone = await report(
      () => deleteWorkspace(id),
      t(($) => $.workspace.toast_delete_failed),
    )
    if (isDone) {
      setOpen(undefined)
      navigateAwayFromCurrentWorkspace()
    }
    // Reached after success and refusal alike, which ends the dialog's loading state.
    setAction(undefined)
  }
  // Without unsaved text the dialog stays open and shows its loading state until `deleteNow`
  // closes it. When the question takes over and the user never agrees to it, no request is sent.
  const handleConfirmDelete = () => {
    // The tab with the unsaved text shows the question, so this dialog must not cover the tab.
    if (askBeforeDiscarding(() => void deleteNow(), 'workspace')) setOpen(undefined)
    else void deleteNow()
  }

  // Both dialogs are always rendered and differ only in `open`. The button that opens the delete
  // dialog exists for owners only. The leave dialog ignores the argument of `onOpenChange`, since
  // it is opened by its button and can only ask to be closed.
  return (
    <>
      <SettingsSection anchor="leave" title={t(($) => $.workspace.leave_title)}>
        <SettingsCard>
          <SettingsRow
            label={t(($) => $.workspace.leave_label, { name })}
            description={t(($) => $.workspace.leave_hint)}
          >
            <Button variant="outline" size="sm" disabled={action !== undefined} onClick={() => setOpen('leave')}>
              {t(($) => $.workspace.leave_action)}
            </Button>
          </SettingsRow>
        </SettingsCard>
      </SettingsSection>
      {isOwner && (
        <SettingsSection anchor="delete" title={t(($) => $.workspace.delete_title)}>
          <SettingsCard>
            <SettingsRow
              label={t(($) => $.workspace.delete_label, { name })}
              description={t(($) => $.workspace.delete_hint)}
            >
              <Button
                variant="destructive"
                size="sm"
                disabled={action !== undefined}
                onClick={() => setOpen('delete-workspace')}
              >
                {t(($) => $.workspace.delete_action)}
              </Button>
            </SettingsRow>
          </SettingsCard>
        </SettingsSection>
      )}
      <Confirm
        open={open === 'leave'}
        onOpenChange={() => setOpen(undefined)}
        title={t(($) => $.workspace.leave_confirm_title)}
        description={t(($) => $.workspace.leave_confirm_description, { name })}
        cancelLabel={t(($) => $.workspace.leave_cancel)}
        confirmLabel={t(($) => $.workspace.leave_action)}
        destructive
        onConfirm={handleLeaveWorkspace}
      />
      <DeleteWorkspaceDialog
        workspaceName={name}
        loading={action === 'delete-workspace'}
        open={open === 'delete-workspace'}
        onOpenChange={(isOpen) => setOpen(isOpen ? 'delete-workspace' : undefined)}
        onConfirm={handleConfirmDelete}
      />
    </>
  )
}
