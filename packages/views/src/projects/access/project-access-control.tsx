/*
 * Shows the saved visibility on a button and opens a dialog to edit it. The editor works in two
 * modes, chosen by the saved visibility and not by the draft. In a private project, adding or
 * removing a member is sent immediately. In a workspace project, the selection stays local and is
 * sent together with the visibility on Save. Each request goes through `send`, which turns a
 * failure into a text and a boolean, and publishing a private project needs an extra confirmation
 * before it.
 */
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import {
  canManageProjectAccess,
  memberLeadId,
  ProjectAccessOfflineError,
  useProjectAccessMutation,
  type ProjectAccessChange,
} from '@quorvel/core/projects/project-access.ts'
import { projectMembersOptions } from '@quorvel/core/projects/project-list.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { memberListOptions, useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@quorvel/ui/components/dialog.tsx'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { useIsChanged } from '@quorvel/ui/hooks/use-discard-question.tsx'
import { useQuery } from '@tanstack/react-query'
import { Globe, Lock } from 'lucide-react'
import { useState } from 'react'
import { Confirm } from '../../modals/confirm.tsx'
import { PICKER_TRIGGER_CLASS } from '../../pickers/property-picker.tsx'
import { AccessFields, type ProjectVisibility } from './access-fields.tsx'

/** Shows who can see a project, and opens a dialog to change it. For the properties panel. */
export function ProjectAccessControl({ project }: { project: Project }) {
  const { t } = useT('projects')
  const [isOpen, setOpen] = useState(false)
  // Created here and not in the editor, because the dialog needs its pending state to be busy
  // while the editor sends a change.
  const change = useProjectAccessMutation(useWorkspaceId(), project.id)
  // Without a `visibility`, the project counts as visible to the workspace. The editor uses the
  // same default, so the button and the dialog agree.
  const isPrivate = project.visibility === 'private'
  const Icon = isPrivate ? Lock : Globe
  const value = isPrivate ? t(($) => $.access.private) : t(($) => $.access.workspace)
  return (
    <>
      <button
        type="button"
        aria-haspopup="dialog"
        aria-label={`${t(($) => $.access.label)}: ${value}`}
        onClick={() => setOpen(true)}
        className={PICKER_TRIGGER_CLASS}
      >
        <Icon size={14} className="flex-none text-muted-foreground" />
        <span className="truncate">{value}</span>
      </button>
      <Dialog open={isOpen} isBusy={change.isPending} onOpenChange={setOpen}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>{t(($) => $.access.title, { title: project.title })}</DialogTitle>
            <DialogDescription>{t(($) => $.access.description)}</DialogDescription>
          </DialogHeader>
          <ProjectAccessEditor project={project} changeAccess={change} onClose={() => setOpen(false)} />
        </DialogContent>
      </Dialog>
    </>
  )
}

interface ProjectAccessEditorProps {
  project: Project
  /**
   * The mutation owned by the parent. Calling the hook again in the editor would give a separate
   * pending state that the dialog doesn't see.
   */
  changeAccess: ReturnType<typeof useProjectAccessMutation>
  onClose: () => void
}

/**
 * Loads the members, works out who may change what, and holds the draft until it is saved.
 */
function ProjectAccessEditor({ project, changeAccess, onClose }: ProjectAccessEditorProps) {
  const { t } = useT('projects')
  const { t: ofCommon } = useT('common')
  const failureText = useFailureText()
  const ws = useWorkspaceId()
  const { userId, role } = useCurrentMember(ws)
  const workspaceMembers = useQuery(memberListOptions(ws))
  const projectMembers = useQuery(projectMembersOptions(ws, project.id))
  const saved: ProjectVisibility = project.visibility ?? 'workspace'
  // While it is unedited, the draft follows the saved value. If the project becomes private
  // elsewhere, the dialog then shows it as private and doesn't count that as a change to save.
  const { draft: visibility, edit: editVisibility, isEdited: isChanged } = useMergedDraft(saved)
  // Reports an unsaved visibility, so that Escape leads to a question instead of dropping the
  // draft.
  useIsChanged(isChanged)
  /** The selected members while a project is being made private. Null until the selection is changed. */
  const [edited, setEdited] = useState<string[] | null>(null)
  const [error, setError] = useState('')
  const [isPublishing, setPublishing] = useState(false)

  const members = workspaceMembers.data ?? []
  const isSavedPrivate = saved === 'private'
  const memberLead = memberLeadId(project)
  // For a workspace project, the lead is used only if they are in the member list. Otherwise the
  // default selection below would include, and Save would send, somebody who isn't a member.
  const leadId = isSavedPrivate || members.some(({ user_id }) => user_id === memberLead) ? memberLead : null
  // Null until the project is saved as private, even if the reply names a manager.
  const managerId = isSavedPrivate ? (projectMembers.data?.manager_id ?? null) : null
  // Without this right the fields are read-only. With it, the lead still can't be removed, and the
  // signed-in person can remove themselves only once the project is saved as private.
  const mayManage = canManageProjectAccess(project, userId, role, managerId)
  const savedIds = projectMembers.data?.members.map(({ user_id }) => user_id) ?? []
  // A private project shows what the server has. Otherwise the default is the saved ids plus the
  // signed-in person and the lead: with no saved ids, user mira and lead priya, it is those two.
  // The set avoids a duplicate when the user is the lead. After the first edit, `edited` replaces
  // this default completely, even if the queries load again.
  const selected = isSavedPrivate
    ? savedIds
    : (edited ?? [...new Set([...savedIds, userId, leadId].filter((id) => id !== null))])

  const { isPending, mutateAsync } = changeAccess
  // Resolves to whether the change was saved and doesn't reject when the mutation fails. The
  // picker and the confirmation rely on the boolean to stay open. The previous error is cleared
  // first, so it doesn't remain during a retry.
  const send = async (change: ProjectAccessChange): Promise<boolean> => {
    setError('')
    try {
      await mutateAsync(change)
      return true
    } catch (failure) {
      // Being offline has its own text. For other failures, `failed` is handed over as the
      // fallback text.
      const isOffline = failure instanceof ProjectAccessOfflineError
      const otherwise = t(($) => $.access.failed)
      setError(isOffline ? t(($) => $.access.offline) : failureText(failure, otherwise))
      return false
    }
  }
  // Sends the visibility and the whole selection in one change. The dialog closes only on success,
  // so a failure keeps the draft and shows the error.
  const save = async () => {
    const isSaved = await send({ type: 'visibility', visibility, memberIds: selected })
    if (isSaved) onClose()
    return isSaved
  }
  // The button has three outcomes: without a change it closes, a change to workspace asks first,
  // and a change to private saves directly.
  const press = () => {
    if (!isChanged) onClose()
    else if (visibility === 'workspace') setPublishing(true)
    else void save()
  }

  // True only if the first load failed. A failed refetch keeps its earlier data, so the fields
  // stay visible. This is checked before `isLoading` because one query can fail while the other is
  // still pending.
  const isFailed = workspaceMembers.isLoadingError || projectMembers.isLoadingError
  // Until both lists are here, `selected` would be incomplete, so Save is disabled. Closing
  // without a change still works.
  const isLoading = workspaceMembers.isPending || projectMembers.isPending
  const retry = () => void Promise.all([workspaceMembers.refetch(), projectMembers.refetch()])
  return (
    <>
      {isFailed ? (
        <div role="alert" className="flex items-center gap-3">
          <span className="text-label font-normal">{t(($) => $.access.load_failed)}</span>
          <Button variant="outline" size="sm" onClick={retry}>
            {t(($) => $.access.retry)}
          </Button>
        </div>
      ) : isLoading ? (
        <Spinner className="mx-auto" />
      ) : (
        <AccessFields
          visibility={visibility}
          onVisibilityChange={(next) => editVisibility(() => next)}
          members={members}
          selected={selected}
          leadId={leadId}
          managerId={managerId}
          userId={userId}
          disabled={isPending}
          canChangeScope={mayManage}
          canAdd={mayManage}
          canRemove={(id) => mayManage && id !== leadId && (isSavedPrivate || id !== userId)}
          onAdd={(id) => {
            // Returning the promise keeps the picker open until the reply. The draft branch
            // returns nothing, so there the picker closes at once.
            if (isSavedPrivate) return send({ type: 'add', userId: id })
            setEdited([...selected, id])
          }}
          onRemove={(id) => {
            // Nothing awaits this result. A failure appears through the error that `send` sets,
            // and the row stays because the saved list hasn't changed.
            if (isSavedPrivate) void send({ type: 'remove', userId: id })
            else setEdited(selected.filter((one) => one !== id))
          }}
        />
      )}
      {error && <FieldError>{error}</FieldError>}
      <DialogFooter>
        <Button loading={isPending} disabled={isChanged && (isLoading || isFailed)} onClick={press}>
          {isChanged ? ofCommon(($) => $.save) : t(($) => $.access.done)}
        </Button>
      </DialogFooter>
      <Confirm
        open={isPublishing}
        onOpenChange={setPublishing}
        title={t(($) => $.access.publish_title)}
        description={t(($) => $.access.publish_description)}
        note={error && <span className="text-destructive">{error}</span>}
        cancelLabel={ofCommon(($) => $.cancel)}
        confirmLabel={ofCommon(($) => $.confirm)}
        onConfirm={save}
      />
    </>
  )
}
