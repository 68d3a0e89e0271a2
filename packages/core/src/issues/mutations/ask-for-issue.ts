import { api } from '../../api/client.ts'
import type { QuickCreateIssueInput } from '../../api/endpoints/issues.ts'
import { createOnce, type SentRecord } from '../../api/lost-answers.ts'
import { omit } from '../../lib/omit.ts'
import type { AgentTask } from '../../types/task.ts'
import type { SourceComment } from './create-issue.ts'

/** Servers can shorten the summary of a long prompt. */
function isSummaryOf(summary: string | undefined, prompt: string): boolean {
  const start = summary?.replace(/(?:…|\.{3})$/, '')
  return start === summary ? summary === prompt.trim() : prompt.trimStart().startsWith(start!.trimEnd())
}

/** Describes how to find the request on the server if the response was lost. For a squad, `workerId` is its leader. */
export function sentPrompt(request: QuickCreateIssueInput, workerId: string): SentRecord<AgentTask> {
  const here = api.here()
  return {
    key: `issue request ${JSON.stringify(request)}`,
    async findSame() {
      const { tasks } = await here.listAgentTasksPage(workerId, { limit: 20 })
      return tasks.filter(
        ({ kind, trigger_summary }) => kind === 'quick_create' && isSummaryOf(trigger_summary, request.prompt),
      )
    },
  }
}

/** Asks an agent or squad to create an issue. `workerId` is the agent that runs the request. For a squad, that is its leader. */
export function askForIssue(
  request: QuickCreateIssueInput,
  workerId: string,
  source: SourceComment | undefined,
): Promise<AgentTask | undefined> {
  const here = api.here()
  return createOnce({
    ...sentPrompt(request, workerId),
    send(): Promise<AgentTask | undefined> {
      if (!source) return here.quickCreateIssue(request)
      const { anchorCommentId, capture_token } = source
      const quick_create = omit(request, ['parent_issue_id'])
      return here.createCommentSubIssue(anchorCommentId, { mode: 'agent', capture_token, quick_create })
    },
  })
}
