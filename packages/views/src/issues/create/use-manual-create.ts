import { draftValuesEqual, type IssueDraft } from '@quorvel/core/drafts/issue-draft.ts'
import { useIssueDraftStore } from '@quorvel/core/drafts/issue-draft-store.ts'
import { useQuickCreateStore } from '@quorvel/core/drafts/quick-create-store.ts'
import { useCreateCommentSubIssue, useCreateIssue } from '@quorvel/core/issues/mutations/create-issue.ts'
import { type AssigneePick, useRecordAssigneePick } from '@quorvel/core/issues/stores/assignee-picks.ts'
import { omit } from '@quorvel/core/lib/omit.ts'
import { inThisWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useCallback, useEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { toast } from 'sonner'
import type { ContentEditorHandle } from '../../editor/content-editor-handle.ts'
import { useComposerSubmit } from '../../editor/composer/use-composer-submit.ts'
import { useUploadGate } from '../../editor/composer/use-upload-gate.ts'
import type { TitleEditorHandle } from '../../editor/title-editor.tsx'
import { carriedData, type CreatePanelProps, isSourceMissing, textOf } from './create-issue-data.ts'
import { useCreateModeStore } from './create-mode-store.ts'
import { type CreatePlace, createRequest } from './create-request.ts'
import { useSourceContextRefusal } from './source-context/use-source-context-refusal.ts'
import { type CreateFields, pickOf, useCreateFields } from './use-create-fields.ts'
import { useCreateIssueFollowUps } from './use-create-issue-follow-ups.ts'
import { useCreateReports } from './use-create-reports.tsx'
import { pruneIssueCreateUploads, useIssueCreateUploads } from './use-issue-create-uploads.ts'
import { useRefusedProperty } from './use-refused-property.ts'

const store = () => useIssueDraftStore.getState()

/** State of the form in which a person writes a new issue, and the request that creates it. */
export function useManualCreate({ draft, data, onClose, onSwitchMode }: CreatePanelProps) {
  const titleRef = useRef<TitleEditorHandle>(null)
  const editorRef = useRef<ContentEditorHandle>(null)
  const [isEditorReady, setEditorReady] = useState(false)
  /** Shown while the dialog fades, when the draft is already empty. */
  const [sent, setSent] = useState<IssueDraft | null>(null)
  const { fields, setFields: changeFields, forgetGiven } = useCreateFields(draft, data, sent)
  const [isAssigneeCleared, setAssigneeCleared] = useState(data['manual_assignee_cleared'] === true)
  const setFields = useCallback(
    (change: Partial<CreateFields>) => {
      if (change.assignee !== undefined) setAssigneeCleared(change.assignee === null)
      changeFields(change)
    },
    [changeFields],
  )
  const givenParentId = textOf(data['parent_issue_id'])
  const [place, setPlace] = useState<CreatePlace>(() => ({
    parentId: givenParentId ?? null,
    stage: typeof data['stage'] === 'number' ? data['stage'] : null,
  }))
  const [subIssues, setSubIssues] = useState<readonly Issue[]>([])
  /** The field or the id of the custom property whose picker is open. */
  const [openedPicker, setOpenedPicker] = useState<string | null>(null)
  const refusedProperty = useRefusedProperty(draft, setOpenedPicker)
  const uploads = useIssueCreateUploads('manual', draft, useUploadGate(editorRef), editorRef, isEditorReady)

  const { mutateAsync: create } = useCreateIssue()
  const { mutateAsync: createFromComment } = useCreateCommentSubIssue()
  const explainSource = useSourceContextRefusal(data)
  const { reportCreated, reportRefused } = useCreateReports()
  const followUp = useCreateIssueFollowUps()
  const recordPick = useRecordAssigneePick()

  const keepLastWords = () => {
    const description = editorRef.current?.flushPendingUpdate()
    if (typeof description === 'string') draft.setManual({ description })
  }
  useEffect(() => {
    store().setActiveMode('manual')
    pruneIssueCreateUploads(draft)
    titleRef.current?.focus()
    return () => store().endBatchContinuation()
  }, [draft])

  const labelCreation = useRef<Promise<string | undefined>>(undefined)
  /** The issue is sent after a label that is still being created, with this label. */
  const onCreatingLabel = useCallback((created: Promise<string | undefined>) => {
    labelCreation.current = created
    void created.then(() => {
      if (labelCreation.current === created) labelCreation.current = undefined
    })
  }, [])

  const begun = useRef<{ draft: IssueDraft; pick: AssigneePick | null }>(undefined)
  const { submitting, submit } = useComposerSubmit({
    editorRef: titleRef,
    normalize: () => draft.get().manual.title.trim(),
    uploadGate: uploads.gate,
    async onSubmit(title) {
      const createHere = inThisWorkspace(create)
      refusedProperty.setPropertyGone(false)
      keepLastWords()
      let [submitted, { labelIds }] = [draft.get(), fields]
      if (labelCreation.current) {
        const newId = await labelCreation.current
        if (newId === undefined) return false
        labelIds = [...labelIds, newId]
        submitted = { ...submitted, manual: { ...submitted.manual, labelIds: [...labelIds] } }
      }
      begun.current = { draft: submitted, pick: pickOf(submitted, fields.assignee) }
      const request = createRequest(title, submitted, { ...fields, labelIds }, place)
      const { anchor_comment_id: anchorCommentId, source_context_preview: source } = data
      let issue: Issue
      try {
        issue =
          anchorCommentId && source
            ? await createFromComment({
                anchorCommentId,
                data: {
                  mode: 'manual',
                  capture_token: source.capture_token,
                  issue: omit(request, ['parent_issue_id']),
                },
              })
            : await createHere(request)
      } catch (error) {
        const reason = await explainSource(error)
        if (reason) toast.error(reason)
        else {
          const isExplained = titleRef.current && refusedProperty.explain(error, request.properties ?? {})
          if (!isExplained) reportRefused(error)
        }
        // Pressing Enter in the title has removed the focus from it. Restore it, so that the user can correct the title.
        if (document.activeElement === document.body) titleRef.current?.focus()
        return false
      }
      await followUp(issue, subIssues, labelIds)
      reportCreated(issue)
      return true
    },
    onAccepted() {
      const { draft: submitted, pick } = begun.current!
      const { assignee } = fields
      if (pick) recordPick(pick.type, pick.id)
      draft.setLastAssignee(assignee?.type, assignee?.id)
      useCreateModeStore.getState().setLastMode('manual')
      keepLastWords()
      // If the user has changed the text during the request, the new draft is kept.
      if (!draftValuesEqual(draft.get(), submitted)) {
        if (pick && pickOf(draft.get(), pick)) draft.setManual({ assigneePick: undefined })
        return
      }
      const isShown = titleRef.current !== null
      const isNextWanted = isShown && useQuickCreateStore.getState().keepOpen
      if (isShown && !isNextWanted) flushSync(() => setSent(submitted))
      draft.clear()
      if (isNextWanted) resetForNextIssue()
      else if (isShown) onClose()
    },
    afterAccepted: () => (useQuickCreateStore.getState().keepOpen ? 'focus' : 'none'),
  })

  /** Clears the form, but keeps the status and the assignee, because users often create several similar issues in a row. */
  function resetForNextIssue() {
    const { status, assignee } = fields
    draft.setManual({ status, assigneeType: assignee?.type, assigneeId: assignee?.id })
    store().beginBatchContinuation()
    forgetGiven()
    setSubIssues([])
    refusedProperty.setRefusedId(null)
    setOpenedPicker(null)
    editorRef.current?.adoptContent('')
  }

  /** Switches to agent mode. The title and the description become the prompt, unless there already is one. */
  function switchToAgent(parentIdentifier: string | undefined) {
    if (uploads.gate.isBlocked()) return
    keepLastWords()
    const { projectId, priority, dueDate, assignee } = fields
    const { manual, agent } = draft.get()
    draft.setShared({ projectId: projectId ?? undefined, priority, dueDate })
    draft.setManual({ assigneeType: assignee?.type, assigneeId: assignee?.id })
    const prompt = [manual.title.trim(), manual.description.trim()].filter(Boolean).join('\n\n')
    if (agent.prompt.trim() === '' && prompt) draft.setAgent({ prompt })
    if (!agent.actorId && (assignee?.type === 'agent' || assignee?.type === 'squad'))
      draft.setAgent({ actorType: assignee.type, actorId: assignee.id })
    store().setActiveMode('agent')
    onSwitchMode(carriedData(place.parentId, parentIdentifier, isAssigneeCleared))
  }

  return {
    draft,
    data,
    /** The parent's identifier from the dialog's data, for use until the parent has loaded. */
    parentIdentifier: place.parentId === givenParentId ? textOf(data['parent_issue_identifier']) : undefined,
    titleRef,
    editorRef,
    onEditorReady: () => setEditorReady(true),
    sent,
    fields,
    setFields,
    place,
    setPlace,
    subIssues,
    setSubIssues,
    openedPicker,
    setOpenedPicker,
    refusedProperty,
    onCreatingLabel,
    uploads,
    submitting,
    switchToAgent,
    submit: () => {
      if (isSourceMissing(data)) return
      if (draft.get().manual.title.trim() !== '') void submit()
      // Waits, because after Enter the title editor removes its own focus.
      else setTimeout(() => titleRef.current?.focus())
    },
  }
}

export type ManualCreate = ReturnType<typeof useManualCreate>
