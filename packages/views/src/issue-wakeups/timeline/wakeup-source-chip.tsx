import { issueWakeupsOptions } from '@quorvel/core/issue-wakeups/wakeup-lists.ts'
import { issueTasksOptions } from '@quorvel/core/issues/queries/issue-side-records.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { IssueWakeup } from '@quorvel/core/types/wakeup.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { useQuery } from '@tanstack/react-query'
import { Bell } from 'lucide-react'
import { useCallback } from 'react'
import { useWakeupText } from '../use-wakeup-text.ts'

/** Returns the rule with this id, or undefined if it was deleted. */
export function useRunWakeup(issueId: string, wakeupId: string | undefined): IssueWakeup | undefined {
  const options = issueWakeupsOptions(useWorkspaceId(), wakeupId ? issueId : '')
  const select = useCallback((rules: IssueWakeup[]) => rules.find(({ id }) => id === wakeupId), [wakeupId])
  // Polling isn't needed, because the trigger of a rule never changes.
  return useQuery({ ...options, refetchInterval: false, select }).data
}

/** Names the trigger of the rule, or says only "wakeup" if the rule hasn't loaded or was deleted. */
export function useWakeupLabel(issueId: string, wakeupId: string): string {
  const { t } = useT('issues')
  const { trigger } = useWakeupText()
  const rule = useRunWakeup(issueId, wakeupId)
  return rule
    ? t(($) => $.execution_log.trigger_wakeup, { condition: trigger(rule) })
    : t(($) => $.wakeups.triggered_by_wakeup)
}

interface WakeupSourceChipProps {
  issueId: string
  /** The run that posted the comment. */
  taskId: string
}

/** Names the wakeup that led to an agent's comment. */
export function WakeupSourceChip({ issueId, taskId }: WakeupSourceChipProps) {
  const select = useCallback((tasks: AgentTask[]) => tasks.find(({ id }) => id === taskId)?.wakeup_id, [taskId])
  const { data: wakeupId } = useQuery({ ...issueTasksOptions(issueId), select })
  return wakeupId ? <Chip issueId={issueId} wakeupId={wakeupId} /> : null
}

/** A separate component, so that comments without a wakeup don't subscribe to the queries behind the text. */
function Chip({ issueId, wakeupId }: { issueId: string; wakeupId: string }) {
  const label = useWakeupLabel(issueId, wakeupId)
  return (
    <DeferredTooltip
      content={label}
      trigger={
        <span className="inline-flex max-w-48 min-w-0 shrink-9999 items-center gap-1 rounded-full bg-muted px-1.5 text-micro text-muted-foreground">
          <Bell size={10} aria-hidden className="flex-none" />
          <span className="truncate">{label}</span>
        </span>
      }
    />
  )
}
