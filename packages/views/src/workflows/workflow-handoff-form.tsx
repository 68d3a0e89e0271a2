/*
 * Lets a user set the handler and instructions for one column of a workflow, and saves them for
 * every project that uses it or only for the current one. Edits go from the fields into a draft,
 * which is compared with the saved step to decide whether there is anything to save. A save sends
 * the merged draft to the server, and the draft, the scope and the open preview all live in
 * `HandoffForm`. The scope question appears only while a change to a shared workflow is unsaved,
 * and its answer decides whether the request asks for a copy.
 */
import type { IssueWorkflow, IssueWorkflowStep } from '@quorvel/core/api/endpoints/workflows.ts'
import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { NO_HANDOFF } from '@quorvel/core/issue-workflows/workflow-draft.ts'
import { useReadWorkflow } from '@quorvel/core/issue-workflows/workflow-list.ts'
import { useWorkflowSharing } from '@quorvel/core/issue-workflows/use-workflow-sharing.ts'
import { useSetWorkflowHandoff } from '@quorvel/core/issue-workflows/workflow-mutations.ts'
import {
  hasLongInstructions,
  sameStep,
  savedHandoff,
  workflowStep,
} from '@quorvel/core/issue-workflows/workflow-step.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { RadioGroup } from '@quorvel/ui/components/radio-group.tsx'
import { RadioOption } from '@quorvel/ui/components/radio-option.tsx'
import { KEEPS_TEXT } from '@quorvel/ui/lib/typed-text.ts'
import { useId, useState } from 'react'
import { toast } from 'sonner'
import { FormTextCopy } from '../editor/unsaved-text/form-text-copy.tsx'
import { useFailureToast } from '../platform/use-failure-toast.ts'
import { BriefPreviewDialog } from './brief-preview-dialog.tsx'
import { HandoffFields } from './handoff-fields.tsx'

export interface WorkflowHandoffFormProps {
  workflow: IssueWorkflow
  statusKey: string
  /**
   * If false, a read-only note replaces the buttons, and the scope question isn't asked.
   */
  canEdit: boolean
  /** Whether the change can be limited to this project, by creating a copy of the workflow for it. */
  canCopyForProject?: boolean
  /**
   * Without it, the scope question is never asked, so a save changes the workflow itself.
   */
  project?: Project
  /**
   * Called after a successful save, also if that save created a copy. Not called if the save
   * fails.
   */
  onSaved?: () => void
}

/** Form for who is assigned to issues that enter a column. */
export const WorkflowHandoffForm = (props: WorkflowHandoffFormProps) => (
  <HandoffForm key={`${props.workflow.id} ${props.statusKey}`} {...props} />
)

/**
 * Holds the state of the form. The wrapper's key contains the workflow and the column, so a change
 * of either mounts a new instance, and a draft can't end up in another column.
 */
function HandoffForm({
  workflow,
  statusKey,
  canEdit,
  canCopyForProject = true,
  project,
  onSaved,
}: WorkflowHandoffFormProps) {
  const { t } = useT('issues')
  const showFailure = useFailureToast()
  const { mutateAsync: setHandoff } = useSetWorkflowHandoff()
  const readWorkflow = useReadWorkflow()
  const { others, label } = useWorkflowSharing(workflow, project?.id)
  // A column without a step of its own gets an empty one, so the rest of the form needn't handle a
  // missing step. Also used for the workflow that is read during a save, so both have the same
  // shape.
  const stepOf = (saved: IssueWorkflow) => workflowStep(saved, statusKey) ?? { status_key: statusKey, ...NO_HANDOFF }
  const savedStep = stepOf(workflow)
  const { draft: step, isSaving, edit, change, save } = useMergedDraft<IssueWorkflowStep>(savedStep)
  const [scope, setScope] = useState<'all' | 'project'>('all')
  const [isPreviewOpen, setPreviewOpen] = useState(false)

  const { type, id } = step.handler
  // An agent, squad or member handler without an id is a half-made choice and keeps Save disabled.
  // Other handler types need no id.
  const needsTarget = (type === 'agent' || type === 'squad' || type === 'member') && !id
  // Both sides pass through `savedHandoff`, as the values in the request do. A difference that it
  // removes therefore doesn't count as a change.
  const isDirty = !sameStep(savedHandoff(step), savedHandoff(savedStep))
  // With no other project on the workflow, both answers would concern the same project, so there
  // is nothing to ask. The check for `project` also lets TypeScript treat it as defined wherever
  // `askScope` is true.
  const askScope =
    canEdit && canCopyForProject && isDirty && !workflow.is_default && others.length > 0 && project !== undefined
  // Resets the scope during rendering as soon as the draft equals the saved step. Otherwise
  // "project" would still be selected at the next edit. The check of `scope` keeps this from
  // rendering in a loop.
  if (!isDirty && scope !== 'all') setScope('all')

  const handleSave = async () => {
    // Undefined means that the workflow itself is changed. If the user picks the project "App",
    // its id goes into the request and its title into the toast.
    const copyFor = askScope && scope === 'project' ? project : undefined
    try {
      const saved = await save(
        (merged) => {
          // Picks out the four fields that make up a handoff. The status key isn't one of them,
          // because it is sent separately to say which step to change.
          const { handler, instructions, next_status_key, back_status_key } = savedHandoff(merged)
          const handoff = { handler, instructions, next_status_key, back_status_key }
          return setHandoff({ workflowId: workflow.id, statusKey, handoff, copyForProjectId: copyFor?.id })
        },
        async () => stepOf(await readWorkflow(workflow.id)),
      )
      // Uses the name from the saved result, because a copy is a different workflow from the one
      // in the props.
      toast.success(
        copyFor
          ? t(($) => $.workflows.handoff.saved_copy, { workflow: saved.name, project: copyFor.title })
          : t(($) => $.workflows.handoff.saved),
      )
      onSaved?.()
    } catch (error) {
      // Errors end here and aren't thrown again, so the click handler can ignore the promise. The
      // draft isn't reset here either.
      const otherwise = t(($) => $.workflows.handoff.error)
      showFailure(error, otherwise)
    }
  }
  // Cancel puts the saved step back into the draft. Save can keep the focus while it is disabled,
  // so keyboard users don't lose their place when a save leaves nothing more to change.
  return (
    <div className="flex flex-col gap-4" {...(!isDirty && KEEPS_TEXT)}>
      <HandoffFields
        step={step}
        workflow={workflow}
        canEdit={canEdit}
        onPatch={change}
        onPreview={() => setPreviewOpen(true)}
      />
      <FormTextCopy
        id={`workflow/${workflow.id}/${statusKey}`}
        saved={savedStep.instructions}
        text={step.instructions}
      />
      {askScope && (
        <ScopeQuestion
          workflow={workflow.name}
          project={project.title}
          others={label}
          count={others.length + 1}
          value={scope}
          onChange={setScope}
        />
      )}
      {canEdit ? (
        <div className="flex justify-end gap-2">
          {isDirty && (
            <Button variant="outline" size="sm" disabled={isSaving} onClick={() => edit(() => savedStep)}>
              {t(($) => $.workflows.editor.cancel)}
            </Button>
          )}
          <Button
            size="sm"
            loading={isSaving}
            disabled={!isDirty || needsTarget || hasLongInstructions(step)}
            focusableWhenDisabled
            onClick={() => void handleSave()}
          >
            {t(($) => $.workflows.editor.save)}
          </Button>
        </div>
      ) : (
        <p className="text-caption text-muted-foreground">{t(($) => $.workflows.handoff.read_only)}</p>
      )}
      <BriefPreviewDialog
        open={isPreviewOpen}
        onOpenChange={setPreviewOpen}
        workflowId={workflow.id}
        projectId={project?.id}
        step={step}
      />
    </div>
  )
}

interface ScopeQuestionProps {
  workflow: string
  project: string
  /** The names of the other projects that use the workflow. */
  others: string
  /**
   * Includes the current project: with two others, this is 3.
   */
  count: number
  /**
   * Held by `HandoffForm`, which has to reset it when the draft is clean again.
   */
  value: 'all' | 'project'
  onChange: (value: 'all' | 'project') => void
}

/** Asks whether a change should apply to all projects that use the workflow, or only to this one. */
function ScopeQuestion({ workflow, project, others, count, value, onChange }: ScopeQuestionProps) {
  const { t } = useT('issues')
  const id = useId()
  // `others` is already a joined list, so this only puts the current project in front. With a
  // comma as separator, "App" and "Web, Docs" become "App, Web, Docs".
  const projects = [project, others].join(t(($) => $.workflows.list_separator))
  return (
    <div className="flex flex-col gap-1.5 rounded-md bg-surface-sunken p-3">
      <span id={id} className="text-label">
        {t(($) => $.workflows.handoff.scope_question)}
      </span>
      <RadioGroup aria-labelledby={id} value={value} onValueChange={onChange} className="-mx-2 gap-0.5">
        <RadioOption
          value="all"
          title={t(($) => $.workflows.handoff.scope_all, { workflow, count })}
          hint={t(($) => $.workflows.handoff.scope_all_hint, { projects })}
        />
        <RadioOption
          value="project"
          title={t(($) => $.workflows.handoff.scope_project, { project })}
          hint={t(($) => $.workflows.handoff.scope_project_hint, { copy: `${workflow} (${project})`, project })}
        />
      </RadioGroup>
    </div>
  )
}
