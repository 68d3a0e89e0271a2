import { api } from '../../api/client.ts'
import { createOnce } from '../../api/create-once.ts'
import type { QuickCreateIssueInput } from '../../api/endpoints/issues.ts'
import { omit } from '../../lib/omit.ts'
import type { AgentTask } from '../../types/task.ts'
import { CLOCK_DIFFERENCE_MS } from './create-issue.ts'

/** The comment from which the issue is created. */
interface SourceComment {
  id: string
  captureToken: string
}

/**
 * The runs that the server has confirmed to this window. A retry must not take one of them for the run of the lost
 * request.
 */
const startedIds = new Set<string>()

/** The server may shorten the prompt in a run's summary. */
const isSummaryOf = (prompt: string, summary = '') =>
  summary === prompt || (summary.length > 1 && summary.endsWith('…') && prompt.startsWith(summary.slice(0, -1)))

/**
 * Asks an agent or a squad to create an issue. If an earlier attempt got no response, this first searches for the run
 * that it may have started. `workerId` is the agent that receives the prompt.
 */
export async function quickCreateIssue(
  workerId: string | undefined,
  request: QuickCreateIssueInput,
  source?: SourceComment,
): Promise<void> {
  const begun = Date.now() - CLOCK_DIFFERENCE_MS
  const isOwnRun = ({ id, kind, status, trigger_summary, created_at }: AgentTask) =>
    kind === 'quick_create' &&
    status !== 'failed' &&
    status !== 'cancelled' &&
    !startedIds.has(id) &&
    isSummaryOf(request.prompt, trigger_summary) &&
    Date.parse(created_at) > begun
  const run = await createOnce(
    ['quick-create', request, source?.id],
    () =>
      source
        ? api.createCommentSubIssue(source.id, {
            mode: 'agent',
            capture_token: source.captureToken,
            quick_create: omit(request, ['parent_issue_id']),
          })
        : api.quickCreateIssue(request),
    async () => (workerId ? (await api.listAgentTasksPage(workerId, { limit: 20 })).tasks.find(isOwnRun) : undefined),
  )
  if (run) startedIds.add(run.id)
}
