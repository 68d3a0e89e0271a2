import type { Issue } from '@quorvel/core/types/issue.ts'
import { useEffect, useEffectEvent } from 'react'

export interface WorkflowHandoffConfirmDialogProps {
  /** Null keeps it closed. */
  issue: Issue | null
  toStatus: string | null
  onCancel: () => void
  onConfirm: (answer: { stopPreviousRuns: boolean }) => void
}

// placeholder: asks before a change of status hands an issue to somebody else
export function WorkflowHandoffConfirmDialog({ issue, toStatus, onConfirm }: WorkflowHandoffConfirmDialogProps) {
  const confirm = useEffectEvent(() => onConfirm({ stopPreviousRuns: false }))
  const isAsked = issue !== null && toStatus !== null
  useEffect(() => {
    if (isAsked) confirm()
  }, [isAsked])
  return null
}
