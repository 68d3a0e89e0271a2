import { workflowHandoffPreviewOptions } from '@quorvel/core/issue-workflows/handoff-preview.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { useQueries } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { LastWhileOpen } from '../popups/last-while-open.tsx'
import { HandoffQuestion } from './handoff-question.tsx'

/** Opens the dialog only if the response takes longer than this, in milliseconds. Otherwise a dialog that isn't needed would flash up. */
const PATIENCE_MS = 150

export interface WorkflowHandoffConfirmDialogProps {
  /** The issues that can get another assignee. The dialog is closed while this is null. */
  issues: readonly (Pick<Issue, 'id'> & Partial<Pick<Issue, 'identifier'>>)[] | null
  /** How many issues move in total, if others move with them. */
  count?: number | undefined
  /** Not set if the issue moves to another project. */
  toStatus: string | null
  toProject?: Pick<Project, 'id' | 'title'>
  onCancel: () => void
  /** `changed` has the ids of the issues that get another assignee. */
  onConfirm: (answer: { stopPreviousRuns: boolean; changed: readonly string[] }) => void
  onOpenChangeComplete?: (open: boolean) => void
}

/** Asks for confirmation before a move changes the assignee of issues. If none changes, calls `onConfirm` without asking. */
export function WorkflowHandoffConfirmDialog({
  issues,
  count,
  toStatus,
  toProject,
  onCancel,
  onConfirm,
  onOpenChangeComplete,
}: WorkflowHandoffConfirmDialogProps) {
  const ws = useWorkspaceId()
  const isAsked = issues !== null
  const previews = useQueries({
    queries: (issues ?? []).map(({ id }) => workflowHandoffPreviewOptions(ws, id, toStatus ?? '', toProject?.id)),
  })
  // While a preview loads, its `data` can still be the cached response for an earlier move to the same status.
  const isNeeded = previews.some(({ isFetching, data }) => isFetching || data?.handoff !== false)
  const isPending = previews.some((preview) => preview.isPending)
  const isLate = useLate(isAsked && isPending)

  const confirm = (answer: { stopPreviousRuns: boolean }) => {
    const ids = (issues ?? []).map(({ id }) => id)
    onConfirm({ ...answer, changed: ids.filter((_id, at) => previews[at]?.data?.handoff !== false) })
  }
  const confirmUnasked = useEffectEvent(() => confirm({ stopPreviousRuns: false }))
  useEffect(() => {
    if (isAsked && !isNeeded) confirmUnasked()
  }, [isAsked, isNeeded])

  const confirmButton = useRef<HTMLButtonElement>(null)
  const isShown = isAsked && isNeeded && (isLate || !isPending)
  return (
    <Dialog open={isShown} onOpenChange={(next) => !next && onCancel()} onOpenChangeComplete={onOpenChangeComplete}>
      <DialogContent initialFocus={confirmButton}>
        <LastWhileOpen open={isShown}>
          {issues && (
            <HandoffQuestion
              key={[...issues.map(({ id }) => id), toStatus, toProject?.id].join()}
              issues={issues}
              count={count}
              toStatus={toStatus ?? ''}
              toProject={toProject}
              previews={isPending ? undefined : previews.flatMap(({ data }) => data ?? [])}
              isFailed={previews.some(({ isError }) => isError)}
              confirmButton={confirmButton}
              onCancel={onCancel}
              onConfirm={confirm}
            />
          )}
        </LastWhileOpen>
      </DialogContent>
    </Dialog>
  )
}

function useLate(isWaiting: boolean): boolean {
  const [isLate, setLate] = useState(false)
  useEffect(() => {
    if (!isWaiting) return undefined
    const timer = setTimeout(() => setLate(true), PATIENCE_MS)
    return () => {
      clearTimeout(timer)
      setLate(false)
    }
  }, [isWaiting])
  return isLate
}
