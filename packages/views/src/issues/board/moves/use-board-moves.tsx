import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { useWorkflowsOfIssues } from '@quorvel/core/issue-workflows/use-workflows-of-issues.ts'
import { stepHandsOff, workflowAllowsStatus, workflowStep } from '@quorvel/core/issue-workflows/workflow-step.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useSetIssueProperty, useUnsetIssueProperty } from '@quorvel/core/properties/issue-property-writes.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useMemo, useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { useFailureToast } from '../../../platform/use-failure-toast.ts'
import { WorkflowHandoffConfirmDialog } from '../../../workflows/workflow-handoff-confirm-dialog.tsx'
import type { BoardGroup, ColumnMap, IssueMap } from '../../grouping/board-group.ts'
import { dropColumnOf } from '../../drag/group-moves.ts'
import type { MoveIssue } from '../../drag/move-updates.ts'
import type { DropPlan, DropPolicy, PropertyWrite } from '../../drag/plan-drop.ts'
import { useCardDrag, type CardDrag } from '../../drag/use-card-drag.ts'

interface BoardMovesOptions {
  /** The columns according to the cache. The reference changes only with the content. */
  columns: ColumnMap
  issues: IssueMap
  groups: readonly BoardGroup[]
  /** Whether cards are in manual order instead of being sorted by a field. */
  isManualOrder: boolean
  onMoveIssue: MoveIssue | undefined
}

export interface BoardMoves extends Pick<CardDrag, 'columns' | 'issues' | 'handlers'> {
  dragged: Issue | null
  /** Asks for confirmation before a drop assigns the issue to somebody else. Render it somewhere in the board. */
  handoffDialog: ReactNode
}

/**
 * Handles drops on a board: changes of the column's field, restrictions and assignments by the workflow, and
 * custom properties.
 */
export function useBoardMoves({ groups, isManualOrder, ...options }: BoardMovesOptions): BoardMoves {
  const ws = useWorkspaceId()
  const { t } = useT('issues')
  const statusLabel = useStatusLabel(ws)
  const writeProperty = useWriteProperty()
  const { projectWorkflowOf, statusWorkflowOf } = useWorkflowsOfIssues()
  const { entryOf } = useIssueStatuses(ws)
  const [draggedId, setDraggedId] = useState<string | null>(null)
  const [handoff, setHandoff] = useState<Extract<DropPlan, { kind: 'handoff' }> | null>(null)

  const policy = useMemo<DropPolicy>(() => {
    const columns = new Map(groups.map((group) => [group.id, dropColumnOf(group)]))
    return {
      isManualOrder,
      columnOf: (id) => columns.get(id),
      isArchived: (status) => Boolean(entryOf(status)?.archived_at),
      workflowAnswer(issue, status) {
        if (!workflowAllowsStatus(statusWorkflowOf(issue), status)) return 'blocked'
        return stepHandsOff(workflowStep(projectWorkflowOf(issue), status)) ? 'handoff' : 'allowed'
      },
    }
  }, [groups, isManualOrder, entryOf, statusWorkflowOf, projectWorkflowOf])

  const { columns, issues, handlers, send } = useCardDrag({
    ...options,
    policy,
    onProperty: writeProperty,
    onStopped(plan) {
      if (plan.kind === 'handoff') {
        setHandoff(plan)
        return
      }
      const name = statusWorkflowOf(plan.issue)?.name ?? ''
      toast.info(t(($) => $.workflows.drop_blocked, { status: statusLabel(plan.status), name }))
    },
  })

  return {
    columns,
    issues,
    dragged: (draggedId !== null && issues.get(draggedId)) || null,
    handlers: {
      onStart(id) {
        setDraggedId(id)
        handlers.onStart(id)
      },
      onOver: handlers.onOver,
      onEnd(id, over) {
        setDraggedId(null)
        return handlers.onEnd(id, over)
      },
      onCancel(id) {
        setDraggedId(null)
        handlers.onCancel(id)
      },
    },
    handoffDialog: (
      <WorkflowHandoffConfirmDialog
        issues={handoff && [handoff.issue]}
        toStatus={handoff?.status ?? null}
        onCancel={() => setHandoff(null)}
        onConfirm={({ stopPreviousRuns }) => {
          if (!handoff) return
          const { issue, patch, anchors } = handoff
          setHandoff(null)
          send(issue, { ...patch, ...anchors, ...(stopPreviousRuns && { stop_previous_assignee_runs: true }) })
        }}
      />
    ),
  }
}

/** Sets the property value of the column where the issue was dropped. If this fails, the move itself is kept. */
function useWriteProperty() {
  const { t } = useT('issues')
  const showFailure = useFailureToast()
  const { mutateAsync: set } = useSetIssueProperty()
  const { mutateAsync: unset } = useUnsetIssueProperty()
  return (issueId: string, { propertyId, optionId }: PropertyWrite) => {
    const written = optionId === null ? unset({ issueId, propertyId }) : set({ issueId, propertyId, value: optionId })
    written.catch((error: unknown) =>
      showFailure(
        error,
        t(($) => $.page.move_failed),
      ),
    )
  }
}
