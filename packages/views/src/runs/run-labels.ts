/*
 * Turns the raw fields of a run into what the user reads: its status, what started it, its
 * duration and its spend. The hooks look up translations, while the plain functions work without
 * React. For the trigger, useTriggerText picks one source by precedence and sends a summary
 * through plainTriggerSummary, which reduces it to one line.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { providerDisplayName } from '@quorvel/core/runtimes/provider-names.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { TaskUsageSummary } from '@quorvel/core/usage/usage-cost.ts'
import { stripMentionMarkdown } from '@quorvel/ui/markdown/strip-mention-markdown.ts'
import { useCallback } from 'react'
import { formatSpend } from '../usage/format-usage.ts'

/**
 * Statuses with a text key of the form `status_…`. A name may only be added together with its
 * text. `satisfies` rejects names that aren't a status, while the wider declared type lets
 * `includes` take any string.
 */
const namedStatuses: readonly string[] = [
  'queued',
  'dispatched',
  'waiting_local_directory',
  'running',
  'completed',
  'failed',
  'cancelled',
] satisfies AgentTask['status'][]

/** Label of a run's status. Returns an unknown status unchanged. */
export function useStatusLabel(status: string): string {
  const { t } = useT('issues')
  return namedStatuses.includes(status) ? t(($) => $.execution_log[`status_${status}`]) : status
}

type TaskTimes = Pick<AgentTask, 'started_at' | 'dispatched_at' | 'completed_at'>

/** Duration of a finished run in milliseconds. */
export function taskDurationMs({ started_at, dispatched_at, completed_at }: TaskTimes): number | undefined {
  // A missing time becomes an empty string and parses to NaN. As `NaN >= 0` is false, the one
  // comparison below covers missing, unreadable and reversed times.
  const duration = Date.parse(completed_at ?? '') - Date.parse(started_at ?? dispatched_at ?? '')
  return duration >= 0 ? duration : undefined
}

/**
 * Keyed by what stands between `&` and `;`. A new entity must also be added to the regular
 * expression in plainTriggerSummary, or it is never looked up.
 */
const HTML_ENTITIES: Partial<Record<string, string>> = {
  amp: '&',
  lt: '<',
  gt: '>',
  quot: '"',
  '#39': "'",
  '#x27': "'",
  nbsp: ' ',
}

/** Turns the Markdown that started a run into one line of plain text. The server shortens it, often within a link or an image. */
export const plainTriggerSummary = (raw: string, imageLabel: string): string =>
  stripMentionMarkdown(raw)
    .replaceAll(/!\[[^\]]*\]\([^)]*\)/g, () => imageLabel)
    .replace(/!\[[^\]]*(?:\]\([^)]*)?$/, () => imageLabel)
    .replaceAll(/(?:!file)?\[([^\]]*)\]\([^)]*\)/g, '$1')
    .replace(/(?:!file)?\[([^\]]*)\]\([^)]*…$/, '$1…')
    .replace(/!file\[([^\]]*…)$/, '$1')
    .replaceAll(/&(amp|lt|gt|quot|#39|#x27|nbsp);/g, (whole, name: string) => HTML_ENTITIES[name] ?? whole)
    .replaceAll(/\s+/g, ' ')
    .trim()

type TriggeredTask = Pick<
  AgentTask,
  'parent_task_id' | 'attempt' | 'wakeup_id' | 'trigger_summary' | 'autopilot_run_id' | 'trigger_comment_id'
>

/** What started a run, on one line. */
export function useTriggerText(task: TriggeredTask): string {
  const { t } = useT('issues')
  const { attempt = 0, trigger_summary: summary } = task
  const isRetry = Boolean(task.parent_task_id)
  // Only used in front of a wakeup or a summary: attempt 3 with the summary "Fix" gives "Retry 3:
  // Fix". A first or missing attempt gets the prefix without a number.
  const prefix = !isRetry
    ? ''
    : attempt > 1
      ? t(($) => $.execution_log.trigger_retry_attempt_prefix, { attempt })
      : t(($) => $.execution_log.trigger_retry_prefix)
  // Checked before the summary, so the summary of a run started by a wakeup isn't shown.
  if (task.wakeup_id) return prefix + t(($) => $.wakeups.triggered_by_wakeup)
  if (summary)
    return (
      prefix +
      plainTriggerSummary(
        summary,
        t(($) => $.execution_log.trigger_image),
      )
    )
  // Reached only without a summary. The prefix would have nothing to introduce here, so a retry
  // has texts that stand alone. They also take precedence over an autopilot or a comment.
  if (isRetry)
    return attempt > 1
      ? t(($) => $.execution_log.trigger_retry_attempt, { attempt })
      : t(($) => $.execution_log.trigger_retry)
  if (task.autopilot_run_id) return t(($) => $.execution_log.trigger_autopilot)
  return task.trigger_comment_id ? t(($) => $.execution_log.trigger_comment) : t(($) => $.execution_log.trigger_initial)
}

/** Formats the cost of a run in dollars, credits or both. */
export function useFormatSpend(): (usage: Pick<TaskUsageSummary, 'cost' | 'credits'>) => string {
  const { t } = useT('issues')
  // Keeps the same function as long as `t` is the same, so callers can use it as a dependency.
  return useCallback(
    (usage) =>
      formatSpend(usage, (credits, provider) =>
        t(($) => $.runs_timeline.credits_count, { credits, provider: providerDisplayName(provider) }),
      ),
    [t],
  )
}
