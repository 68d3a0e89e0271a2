import { useQuickCreateStore } from '@quorvel/core/drafts/quick-create-store.ts'
import { useProjectWithWorkflow } from '@quorvel/core/issue-workflows/workflow-list.ts'
import { workflowAllowsStatus } from '@quorvel/core/issue-workflows/workflow-step.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useCurrentWorkspace } from '@quorvel/core/workspace/current-workspace.ts'
import { FileUploadButton } from '@quorvel/ui/components/file-upload-button.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { DialogFooter, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { ChevronRight, Maximize2, Minimize2, TriangleAlert, X } from 'lucide-react'
import { useEffect, useState } from 'react'
import { FileDropOverlay } from '../../editor/hooks/file-drop-overlay.tsx'
import { useFileDropZone } from '../../editor/hooks/use-file-drop-zone.ts'
import { handleSendKey } from '../../modals/send-key.ts'
import { CreateButton } from './create-button.tsx'
import { CreateProperties } from './create-properties.tsx'
import { CreateRelationPills, RelatedIssuePicker, useCreateParent, type Relation } from './create-relations.tsx'
import { CreateRunHint } from './create-run-hint.tsx'
import { CreateDescription, CreateTitle } from './create-texts.tsx'
import { useManualCreate, type ManualCreate } from './use-manual-create.ts'
import { WorkflowHandoffHint } from './workflow-handoff-hint.tsx'

interface ManualCreatePanelProps {
  data: Readonly<Record<string, unknown>> | undefined
  onClose: () => void
  isExpanded: boolean
  setIsExpanded: (isExpanded: boolean) => void
}

/** Where somebody writes a new issue themselves. */
export function ManualCreatePanel({ data, onClose, isExpanded, setIsExpanded }: ManualCreatePanelProps) {
  const { t } = useT('modals')
  const form = useManualCreate({ data, onClose })
  const { fields, editorRef, isPropertyGone } = form
  const [relation, setRelation] = useState<Relation | null>(null)
  useAllowedStatus(form)
  const attach = (files: readonly File[]) => {
    for (const file of files) editorRef.current?.uploadFile(file)
  }
  const { isDragOver, dropZoneProps } = useFileDropZone({ onDrop: attach })

  return (
    // The keys that send work on every control in it.
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions
    <div
      {...dropZoneProps}
      className="relative flex min-h-0 flex-1 flex-col"
      onKeyDown={(event) => handleSendKey(event, form.submit)}
    >
      <header className="flex flex-none items-center gap-1 py-3 pr-3 pl-5">
        <Breadcrumb form={form} />
        <IconButton
          label={isExpanded ? t(($) => $.create_issue.collapse) : t(($) => $.create_issue.expand)}
          className="ml-auto"
          onClick={() => setIsExpanded(!isExpanded)}
        >
          {isExpanded ? <Minimize2 size={16} /> : <Maximize2 size={16} />}
        </IconButton>
        <CloseButton onClose={onClose} />
      </header>
      <div className="flex min-h-0 flex-1 flex-col gap-2 overflow-y-auto overscroll-contain px-5 pb-3">
        <CreateTitle form={form} />
        <CreateDescription form={form} />
      </div>
      <div className="flex-none px-5 pb-3">
        {isPropertyGone && (
          <p role="status" className="flex items-center gap-1.5 pb-2 text-caption">
            <TriangleAlert size={14} className="flex-none text-warning" />
            {t(($) => $.create_issue.property_unavailable)}
          </p>
        )}
        <CreateRunHint assigneeType={fields.assignee?.type} assigneeId={fields.assignee?.id} status={fields.status} />
        {!fields.assignee && <WorkflowHandoffHint projectId={fields.projectId} status={fields.status} />}
        <CreateProperties
          form={form}
          onRelate={setRelation}
          relations={<CreateRelationPills form={form} onRelate={setRelation} />}
        />
      </div>
      <DialogFooter className="mx-0 mb-0 flex-none flex-row items-center justify-between sm:justify-between">
        <FileUploadButton multiple onSelect={(file) => attach([file])} className="-ml-1.5" />
        <div className="flex items-center gap-4">
          <CreateMoreSwitch />
          <CreateButton form={form} />
        </div>
      </DialogFooter>
      {isDragOver && <FileDropOverlay />}
      <RelatedIssuePicker form={form} relation={relation} onClose={() => setRelation(null)} />
    </div>
  )
}

/** A workflow without the chosen column would refuse the issue. */
function useAllowedStatus({ fields: { projectId, status }, setFields }: ManualCreate) {
  const ws = useWorkspaceId()
  const { project, workflow, defaultWorkflow: ofWorkspace } = useProjectWithWorkflow(ws, projectId)
  const governing = projectId ? project && workflow : ofWorkspace
  const isAllowed = status === 'todo' || workflowAllowsStatus(governing, status)
  useEffect(() => {
    if (!isAllowed) setFields({ status: 'todo' })
  }, [isAllowed, setFields])
}

function Breadcrumb({ form: { place } }: { form: ManualCreate }) {
  const { t } = useT('modals')
  const workspace = useCurrentWorkspace()
  const { parent } = useCreateParent(place.parentId)
  return (
    <div className="flex min-w-0 items-center gap-1 text-label">
      <span className="truncate font-normal text-muted-foreground">{workspace?.name}</span>
      <ChevronRight size={14} aria-hidden className="flex-none text-faint-foreground" />
      <DialogTitle className="flex-none text-label">
        {parent
          ? t(($) => $.create_issue.sub_issue_of, { identifier: parent.identifier })
          : t(($) => $.create_issue.title)}
      </DialogTitle>
    </div>
  )
}

function CloseButton({ onClose }: { onClose: () => void }) {
  const { t } = useT('ui')
  return (
    <IconButton label={t(($) => $.kit.close)} onClick={onClose}>
      <X size={16} />
    </IconButton>
  )
}

function CreateMoreSwitch() {
  const { t } = useT('modals')
  const { keepOpen, setKeepOpen } = useQuickCreateStore((state) => state)
  return (
    <label className="flex cursor-pointer items-center gap-2 text-label font-normal text-muted-foreground">
      <Switch size="sm" checked={keepOpen} onCheckedChange={setKeepOpen} />
      {t(($) => $.create_issue.create_more)}
    </label>
  )
}
