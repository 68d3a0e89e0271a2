import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { paths } from '@quorvel/core/paths/workspace-paths.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { useDeleteWorkspace, useLeaveWorkspace } from '@quorvel/core/workspace/workspace-mutations.ts'
import { AlertDialog } from '@quorvel/ui/components/alert-dialog.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { ConfirmContent } from '@quorvel/ui/components/confirm-content.tsx'
import { useState } from 'react'
import { toast } from 'sonner'
import { useNavigation } from '../../navigation/navigation-context.tsx'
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
  const failureText = useFailureText()
  const { push } = useNavigation()
  const { workspaces } = useWorkspaceList()
  const { mutateAsync: leaveWorkspace } = useLeaveWorkspace()
  const { mutateAsync: deleteWorkspace } = useDeleteWorkspace()
  const [action, setAction] = useState<'leave' | 'delete-workspace'>()
  const [open, setOpen] = useState<'leave' | 'delete-workspace'>()
  const { id, name } = workspace

  /**
   * Opens another workspace. If there is none, the window offers to create one as soon as this one is gone from the
   * list.
   */
  const navigateAwayFromCurrentWorkspace = () => {
    const other = workspaces.find((candidate) => candidate.id !== id)
    if (other) push(paths.workspace(other.slug).issues())
  }
  const handleLeaveWorkspace = async () => {
    setAction('leave')
    setOpen(undefined)
    navigateAwayFromCurrentWorkspace() // closes this page, so nothing below may depend on it
    try {
      await leaveWorkspace(id)
    } catch (error) {
      toast.error(
        failureText(
          error,
          t(($) => $.workspace.toast_leave_failed),
        ),
      )
    } finally {
      setAction(undefined)
    }
  }
  const handleConfirmDelete = async () => {
    setAction('delete-workspace')
    try {
      await deleteWorkspace(id)
      setOpen(undefined)
      navigateAwayFromCurrentWorkspace()
    } catch (error) {
      toast.error(
        failureText(
          error,
          t(($) => $.workspace.toast_delete_failed),
        ),
      )
    } finally {
      setAction(undefined)
    }
  }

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
      <AlertDialog open={open === 'leave'} onOpenChange={(isOpen) => !isOpen && setOpen(undefined)}>
        <ConfirmContent
          title={t(($) => $.workspace.leave_confirm_title)}
          description={t(($) => $.workspace.leave_confirm_description, { name })}
          cancelLabel={t(($) => $.workspace.leave_cancel)}
          confirmLabel={t(($) => $.workspace.leave_action)}
          destructive
          onConfirm={() => void handleLeaveWorkspace()}
        />
      </AlertDialog>
      <DeleteWorkspaceDialog
        workspaceName={name}
        loading={action === 'delete-workspace'}
        open={open === 'delete-workspace'}
        onOpenChange={(isOpen) => action === undefined && setOpen(isOpen ? 'delete-workspace' : undefined)}
        onConfirm={() => void handleConfirmDelete()}
      />
    </>
  )
}
