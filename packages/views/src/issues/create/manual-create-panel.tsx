import { useProjectWithWorkflow } from '@quorvel/core/issue-workflows/workflow-list.ts'
import { workflowAllowsStatus } from '@quorvel/core/issue-workflows/workflow-step.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { FileUploadButton } from '@quorvel/ui/components/file-upload-button.tsx'
import { DialogFooter } from '@quorvel/ui/components/dialog.tsx'
import { useEffect, useState } from 'react'
import { FileDropOverlay } from '../../editor/composer/file-drop-overlay.tsx'
import { TextFrame } from '../../editor/composer/text-frame.tsx'
import { useFileDropZone } from '../../editor/composer/use-file-drop-zone.ts'
import { handleSendKey } from '../../modals/send-key.ts'
import { useComposerVoice } from '../../voice/composer-voice.ts'
import { VoiceMicButton } from '../../voice/voice-mic-button.tsx'
import { VoiceDialogFooter } from '../../voice/voice-overlays.tsx'
import { CreateButton } from './create-button.tsx'
import type { CreatePanelProps } from './create-issue-data.ts'
import { CreateMoreSwitch, CreatePanelHeader } from './create-panel-header.tsx'
import { CreateProperties } from './create-properties.tsx'
import { CreateRelationPills, RelatedIssuePicker, useCreateParent, type Relation } from './create-relations.tsx'
import { CreateRunHint } from './create-run-hint.tsx'
import { CreateDescription, CreateTitle } from './create-texts.tsx'
import { PanelSourceContext } from './source-context/source-context-preview-card.tsx'
import { useManualCreate, type ManualCreate } from './use-manual-create.ts'
import { WorkflowHandoffHint } from './workflow-handoff-hint.tsx'

/** The form for writing a new issue manually. */
export function ManualCreatePanel(props: CreatePanelProps) {
  const { data, isExpanded, setIsExpanded } = props
  const { t } = useT('modals')
  const form = useManualCreate(props)
  const { fields, editorRef } = form
  const { parent } = useCreateParent(form.place.parentId)
  const parentIdentifier = form.place.parentId ? (parent?.identifier ?? form.parentIdentifier) : undefined
  const [relation, setRelation] = useState<Relation | null>(null)
  useAllowedStatus(form)
  const { uploadOrQueue: attach } = form.lazy
  const { isDragOver, dropZoneProps } = useFileDropZone({ onDrop: attach })
  const voice = useComposerVoice({
    insert: (text) => editorRef.current?.insertText(text) ?? false,
    activate: () => form.lazy.activate(),
  })

  return (
    // The submit shortcut works on every control in the panel, and after a click beside them.
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions
    <div
      ref={voice.rootRef}
      onFocusCapture={voice.onFocusCapture}
      {...dropZoneProps}
      tabIndex={-1}
      className="relative flex min-h-0 flex-1 flex-col outline-none"
      onKeyDown={(event) => handleSendKey(event, form.submit)}
    >
      <CreatePanelHeader
        title={
          parentIdentifier
            ? t(($) => $.create_issue.sub_issue_of, { identifier: parentIdentifier })
            : t(($) => $.create_issue.title)
        }
        switchLabel={t(($) => $.create_issue.switch_to_agent)}
        onSwitch={() => form.switchToAgent(parentIdentifier)}
        {...{ isExpanded, setIsExpanded }}
      />
      <PanelSourceContext data={data} />
      <TextFrame
        focusText={() => form.lazy.activate()}
        className="min-h-0 flex-1 gap-2 overflow-y-auto overscroll-contain px-5 pb-3"
      >
        <CreateTitle form={form} />
        <CreateDescription form={form} />
      </TextFrame>
      <div className="flex-none px-5 pb-3">
        <CreateRunHint assigneeType={fields.assignee?.type} assigneeId={fields.assignee?.id} status={fields.status} />
        {!fields.assignee && <WorkflowHandoffHint projectId={fields.projectId} status={fields.status} />}
        <CreateProperties
          form={form}
          onRelate={setRelation}
          relations={<CreateRelationPills form={form} onRelate={setRelation} />}
        />
      </div>
      <VoiceDialogFooter voice={voice}>
        <DialogFooter className="mx-0 mb-0 flex-none flex-row items-center justify-between sm:justify-between">
          <FileUploadButton multiple onSelect={(file) => attach([file])} className="-ml-1.5" />
          <div className="flex items-center gap-4">
            <CreateMoreSwitch />
            <VoiceMicButton voice={voice} />
            <CreateButton form={form} />
          </div>
        </DialogFooter>
      </VoiceDialogFooter>
      {isDragOver && <FileDropOverlay />}
      <RelatedIssuePicker form={form} relation={relation} onClose={() => setRelation(null)} />
    </div>
  )
}

/** Resets the status if the project's workflow doesn't have it, because the server would reject the issue. */
function useAllowedStatus({ fields: { projectId, status }, setFields }: ManualCreate) {
  const ws = useWorkspaceId()
  const { project, workflow, defaultWorkflow: ofWorkspace } = useProjectWithWorkflow(ws, projectId)
  const governing = projectId ? project && workflow : ofWorkspace
  const isAllowed = status === 'todo' || workflowAllowsStatus(governing, status)
  useEffect(() => {
    if (!isAllowed) setFields({ status: 'todo' })
  }, [isAllowed, setFields])
}
