import { api } from '@quorvel/core/api/client.ts'
import type { IssueWorkflow, WorkflowMappingPlan } from '@quorvel/core/api/endpoints/workflows.ts'
import { useSetProjectWorkflow } from '@quorvel/core/issue-workflows/workflow-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { useFailureToast } from '../platform/use-failure-toast.ts'
import { WorkflowMappingDialog } from './workflow-mapping-dialog.tsx'

interface PendingSwitch {
  /** The id of the new workflow, or null for the default one. */
  id: string | null
  name: string
  plan: WorkflowMappingPlan
  targetKeys: string[]
}

export interface ProjectWorkflowSwitch {
  choose: (workflow: IssueWorkflow) => Promise<void>
  busy: boolean
  /** The confirmation dialog. Render it once, next to the control that calls `choose`. */
  dialog: ReactNode
}

/** Switches a project to another workflow, after showing the effect on its issues and asking for confirmation. */
export function useProjectWorkflowSwitch(project: Project): ProjectWorkflowSwitch {
  const { t } = useT('issues')
  const showFailure = useFailureToast()
  const { mutateAsync: setWorkflow, isPending: isSwitching } = useSetProjectWorkflow()
  const [isChecking, setChecking] = useState(false)
  // Not reset when the dialog closes, so that its text stays the same during the closing animation.
  const [pending, setPending] = useState<PendingSwitch>()
  const [isOpen, setOpen] = useState(false)
  const tellFailure = (error: unknown) => {
    const otherwise = t(($) => $.workflows.project.error)
    showFailure(error, otherwise)
  }

  const choose = async ({ id: chosen, name, steps, is_default: isDefault }: IssueWorkflow) => {
    const id = isDefault ? null : chosen
    if (id === (project.workflow_id || null) || isChecking) return
    setChecking(true)
    try {
      const { plan } = await api.dryRunProjectWorkflow(project.id, id)
      setPending({ id, name, plan, targetKeys: steps.map(({ status_key }) => status_key) })
      setOpen(true)
    } catch (error) {
      tellFailure(error)
    } finally {
      setChecking(false)
    }
  }

  const apply = async ({ id, name, plan }: PendingSwitch, mapping: Record<string, string>) => {
    const count = plan.required.reduce((sum, { issue_count }) => sum + issue_count, 0)
    try {
      await setWorkflow({
        projectId: project.id,
        workflow_id: id,
        ...(plan.required.length > 0 && { status_mapping: mapping }),
      })
      toast.success(t(($) => $.workflows.mapping.switched, { project: project.title, workflow: name, count }))
      setOpen(false)
    } catch (error) {
      tellFailure(error)
    }
  }

  const dialog = pending && (
    <WorkflowMappingDialog
      open={isOpen}
      onOpenChange={setOpen}
      variant={{ kind: 'switch', projectName: project.title, workflowName: pending.name }}
      plan={pending.plan}
      targetKeys={pending.targetKeys}
      pending={isSwitching}
      onConfirm={(mapping) => void apply(pending, mapping)}
    />
  )
  return { choose, busy: isChecking || isSwitching, dialog }
}
