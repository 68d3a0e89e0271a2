/*
 * Holds the fields of a new project, saves each change as a draft and sends the request. `change`
 * writes to both the visible fields and the draft store. `submit` first collects the editor's last
 * text, then creates the project, and only after success clears the draft, closes the dialog and
 * navigates. If the request fails, those steps are skipped, so the fields and the draft remain for
 * another attempt.
 */
import { useProjectDraftStore, type ProjectDraft } from '@quorvel/core/drafts/project-draft-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useCreateProject } from '@quorvel/core/projects/project-mutations.ts'
import { useIsClosed } from '@quorvel/ui/hooks/use-on-closed.ts'
import { useRef, useState } from 'react'
import { toast } from 'sonner'
import type { ContentEditorHandle } from '../../editor/content-editor-handle.ts'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { useProjectFolders } from '../folders-extension.ts'
import { useCreateResources } from './use-create-resources.ts'

/**
 * Returns the state of the dialog for a new project. The fields are saved as a draft, which is restored when the dialog
 * opens again.
 */
export function useCreateProjectForm(givenFolderId: string | null, onClose: () => void) {
  const { t } = useT('modals')
  const report = useReportedChange()
  const { push } = useNavigationActions()
  const isClosed = useIsClosed()
  const paths = useWorkspacePaths()
  const { canFile, moveProject } = useProjectFolders(useWorkspaceId())
  const { mutateAsync: create } = useCreateProject()
  const editorRef = useRef<ContentEditorHandle>(null)
  // A copy of the draft. The draft is cleared when the project is created, but the fields must not become empty while
  // the dialog fades out.
  const [fields, setFields] = useState<ProjectDraft>(() => useProjectDraftStore.getState().draft)
  // The workflow and the folder are not part of the draft, so they start afresh when the dialog is
  // opened again.
  const [workflowId, setWorkflowId] = useState<string | null>(null)
  const [folderId, setFolderId] = useState(givenFolderId)
  const [isSubmitting, setSubmitting] = useState(false)
  // A ref, so that it already has its new value when `onClose` runs, without waiting for a render.
  const isCreated = useRef(false)
  const code = useCreateResources()

  const change = (patch: Partial<ProjectDraft>) => {
    setFields((held) => ({ ...held, ...patch }))
    useProjectDraftStore.getState().setDraft(patch)
  }
  // Null if the lead isn't a member, so that no other kind of lead is added to the members of a
  // private project.
  const leadId = fields.leadType === 'member' ? (fields.leadId ?? null) : null
  const canSubmit = fields.title.trim() !== '' && !code.hasFaults
  const submit = async () => {
    if (!canSubmit || isSubmitting) return
    setSubmitting(true)
    // The editor may hold text that it hasn't reported yet. An emptied editor gives `''`, which
    // `??` keeps, so the old description isn't sent instead.
    const lastWords = editorRef.current?.flushPendingUpdate()
    if (typeof lastWords === 'string') change({ description: lastWords })
    const description = (lastWords ?? fields.description).trim()
    const resources = code.resources()
    // The lead needs access to a private project. It may be missing in `memberIds`, because the lead can be selected
    // after the members.
    const memberIds = [...new Set([...(fields.memberIds ?? []), ...(leadId ? [leadId] : [])])]
    // Taken before the request, because the window may switch to another workspace meanwhile, and
    // that workspace's draft must stay.
    const getDraft = useProjectDraftStore.here()
    await report(
      async () => {
        // Conditional spreads leave a key out instead of sending an empty value.
        const project = await create({
          title: fields.title.trim(),
          ...(description && { description }),
          icon: fields.icon,
          status: fields.status,
          priority: fields.priority,
          lead_type: fields.leadType,
          lead_id: fields.leadId,
          ...(fields.startDate && { start_date: fields.startDate }),
          ...(fields.dueDate && { due_date: fields.dueDate }),
          ...(workflowId && { workflow_id: workflowId }),
          ...(resources.length > 0 && { resources }),
          ...(fields.visibility === 'private' && { visibility: 'private', member_ids: memberIds }),
        })
        if (folderId && canFile) moveProject(project.id, folderId)
        getDraft().clearDraft()
        // Must precede `onClose`, so that code that runs on closing can tell a creation from a
        // cancellation.
        isCreated.current = true
        onClose()
        toast.success(t(($) => $.create_project.toast_created))
        if (!isClosed.current) push(paths.projectDetail(project.id))
      },
      t(($) => $.create_project.toast_failed),
    )
    // Also reached after a failed request, so that the form can be submitted again.
    setSubmitting(false)
  }
  return {
    fields,
    change,
    leadId,
    workflowId,
    setWorkflowId,
    folderId,
    setFolderId,
    code,
    editorRef,
    canSubmit,
    isSubmitting,
    isCreated,
    submit: () => void submit(),
  }
}
