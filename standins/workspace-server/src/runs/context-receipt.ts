/*
 * Works out which texts an agent got as context for a run, and how large each one is.
 * receiptOfContext follows the task to its agent, issue and project and measures their text as it
 * stands at the time of the call.
 */
import type { ContextReceipt } from '@quorvel/core/api/endpoints/tasks.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { WorkspaceCall } from '../engine/call.ts'
import { agents } from '../families/agents.ts'
import { issues } from '../issues/issue.ts'
import { projects } from '../projects/projects.ts'

const brief = 2400

/** Returns what an agent received as context at the start of the run. Empty for a run that hasn't started. */
export function receiptOfContext(call: WorkspaceCall, task: AgentTask): { receipt?: ContextReceipt } {
  const agent = agents.find(call.store, task.agent_id)
  if (!task.started_at || !agent) return {}
  const issue = issues.find(call.store, task.issue_id)
  const project = issue?.project_id ? projects.find(call.store, issue.project_id) : undefined
  // Returns a list of one entry or none, so spreading it drops empty texts. Sizes are in bytes,
  // not characters: 'é' counts as 2.
  const within = (kind: string, text = '') =>
    text
      ? [{ kind, bytes: Buffer.byteLength(text), delivery: 'embedded', load: 'verified', parent: 'runtime_brief' }]
      : []
  // Missing parts leave no blank line. Title 'Fix' and description 'Now' without a summary give
  // 'Fix\nNow', which is 7 bytes.
  const prompt = [task.trigger_summary, issue?.title, issue?.description].filter(Boolean).join('\n')
  return {
    receipt: {
      runtime: 'practice',
      runtime_version: '1.0',
      model: agent.model ?? 'practice',
      resumed_session: task.attempt !== undefined,
      mcp_servers: [],
      sources: [
        { kind: 'runtime_brief', bytes: brief, delivery: 'file', load: 'verified', path: 'AGENTS.md' },
        ...within('agent_instructions', agent.instructions ?? agent.description),
        ...within('project_description', project?.description ?? ''),
        { kind: 'task_prompt', bytes: Buffer.byteLength(prompt), delivery: 'prompt', load: 'delivered' },
      ],
    },
  }
}
