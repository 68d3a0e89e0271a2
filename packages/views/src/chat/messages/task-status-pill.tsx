import type { AgentAvailability } from '@quorvel/core/agents/presence.ts'
import type { PendingChatTask } from '@quorvel/core/types/chat.ts'
import type { TaskMessage } from '@quorvel/core/types/task.ts'
import { QuorvelIcon } from '@quorvel/ui/components/quorvel-icon.tsx'
import { ShimmerText } from '@quorvel/ui/components/shimmer-text.tsx'
import { formatDuration } from '@quorvel/ui/lib/format-duration.ts'
import { useState } from 'react'
import { useActivityNow } from '../../runs/activity/elapsed-time.ts'
import { effectiveTaskStatus, useResolveStage } from './task-stage.ts'

interface TaskStatusPillProps {
  pendingTask: PendingChatTask
  taskMessages: readonly TaskMessage[]
  availability?: AgentAvailability | undefined
}

const formatElapsedSecs = (seconds: number) => formatDuration(seconds, '0s')

/**
 * Shows what the agent is currently doing and for how long. The start time is only read on mount, so use the run's id
 * as `key`.
 */
export function TaskStatusPill({ pendingTask, taskMessages, availability }: TaskStatusPillProps) {
  const { status: recorded, created_at, wait_reason } = pendingTask
  const now = useActivityNow()
  const [anchor] = useState(() => Date.parse(created_at ?? '') || now)
  const resolveStage = useResolveStage()
  const status = effectiveTaskStatus(recorded, taskMessages)
  const reason = status === 'waiting_local_directory' ? wait_reason : undefined
  const stage = resolveStage(status, taskMessages, availability, reason)
  const elapsed = Math.max(0, Math.floor((now - anchor) / 1000))
  return (
    // `will-change` puts the status on its own layer. Otherwise its animations would repaint the whole conversation in
    // each frame.
    <div className="flex h-6 min-w-0 items-center gap-2 text-label font-normal text-muted-foreground will-change-transform">
      {!stage.static && <QuorvelIcon mode="think" size={16} className="flex-none" />}
      <span className="min-w-0 truncate">
        <span aria-live="polite">
          <ShimmerText active={!stage.static} className="align-bottom">
            {stage.label}
          </ShimmerText>
        </span>
        {/* The time is outside the live region, because a screen reader would otherwise announce it every second. */}
        <span className="text-faint-foreground tabular-nums"> · {formatElapsedSecs(elapsed)}</span>
      </span>
    </div>
  )
}
