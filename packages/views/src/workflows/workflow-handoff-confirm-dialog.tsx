import { workflowHandoffPreviewOptions } from '@quorvel/core/issue-workflows/handoff-preview.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { useQuery } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { LastWhileOpen } from '../popups/last-while-open.tsx'
import { HandoffQuestion } from './handoff-question.tsx'

/** Opens the dialog only if the response takes longer than this, in milliseconds. Otherwise a dialog that isn't needed would flash up. */
const PATIENCE_MS = 150

export interface WorkflowHandoffConfirmDialogProps {
  /** The dialog is closed while this is null. */
  issue: Pick<Issue, 'id' | 'identifier'> | null
  /** Not set if the issue moves to another project. */
  toStatus: string | null
  toProject?: Pick<Project, 'id' | 'title'>
  onCancel: () => void
  onConfirm: (answer: { stopPreviousRuns: boolean }) => void
  onOpenChangeComplete?: (open: boolean) => void
}

/** Asks for confirmation before a move changes the assignee of an issue. If it doesn't change, calls `onConfirm` without asking. */
export function WorkflowHandoffConfirmDialog({
  issue,
  toStatus,
  toProject,
  onCancel,
  onConfirm,
  onOpenChangeComplete,
}: WorkflowHandoffConfirmDialogProps) {
  const ws = useWorkspaceId()
  const isAsked = issue !== null
  const preview = useQuery({
    ...workflowHandoffPreviewOptions(ws, issue?.id ?? '', toStatus ?? '', toProject?.id),
    enabled: isAsked && ws !== '',
  })
  // While the preview loads, `data` can still be the cached response for an earlier move to the same status.
  const isNeeded = preview.isFetching || preview.data?.handoff !== false
  const isLate = useLate(isAsked && preview.isPending)

  const confirmUnasked = useEffectEvent(() => onConfirm({ stopPreviousRuns: false }))
  useEffect(() => {
    if (isAsked && !isNeeded) confirmUnasked()
  }, [isAsked, isNeeded])

  const confirmButton = useRef<HTMLButtonElement>(null)
  const isShown = isAsked && isNeeded && (isLate || !preview.isPending)
  return (
    <Dialog open={isShown} onOpenChange={(next) => !next && onCancel()} onOpenChangeComplete={onOpenChangeComplete}>
      <DialogContent initialFocus={confirmButton}>
        <LastWhileOpen open={isShown}>
          {issue && (
            <HandoffQuestion
              key={[issue.id, toStatus, toProject?.id].join()}
              issue={issue}
              toStatus={toStatus ?? ''}
              toProject={toProject}
              preview={preview.data}
              isFailed={preview.isError}
              confirmButton={confirmButton}
              onCancel={onCancel}
              onConfirm={onConfirm}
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
