import { isEndedTaskStatus } from '../agents/latest-run.ts'
import type { DocComment } from '../api/endpoints/docs.ts'
import { groupRows } from '../lib/group-rows.ts'
import type { AgentTask } from '../types/task.ts'

/** A discussion. The first message holds its id, the quoted passage and the resolution. */
export interface DocThread {
  root: DocComment
  replies: readonly DocComment[]
}

/** Groups a document's messages, the oldest discussion first. Replies whose first message is gone are left out. */
export function docThreadsOf(comments: readonly DocComment[]): DocThread[] {
  const inOrder = comments.toSorted((one, other) => Date.parse(one.createdAt) - Date.parse(other.createdAt))
  const replies = groupRows(inOrder, ({ parentId }) => parentId || null)
  return (replies.get(null) ?? []).map((root) => ({ root, replies: replies.get(root.id) ?? [] }))
}

export const isActiveDocRun = ({ status }: Pick<AgentTask, 'status'>): boolean => !isEndedTaskStatus(status)

/**
 * The runs that a discussion shows, the oldest first: all active ones, and an agent's failed run while it has no newer
 * one there. `runs` are those of the document, the newest first.
 */
export function docThreadRuns(runs: readonly AgentTask[], threadId: string): AgentTask[] {
  const agents = new Set<string>()
  const shown = runs.filter((run) => {
    if (run.doc_thread_id !== threadId) return false
    const isLatest = !agents.has(run.agent_id)
    agents.add(run.agent_id)
    return isActiveDocRun(run) || (isLatest && run.status === 'failed')
  })
  return shown.toReversed()
}
