import { reply } from '../chat/chats.ts'
import { say } from '../docs/discussions.ts'
import { docs } from '../docs/docs.ts'
import type { Call } from '../engine/call.ts'
import { identifierOf, type StoredIssue, toIssue } from '../issues/issue.ts'
import { any, all } from '../issues/query/condition.ts'
import { visible } from '../issues/query/filters.ts'
import { searchCondition } from '../issues/query/search.ts'
import type { Run } from './practice-run.ts'

const apology =
  'I am a practice agent: there is no model behind me, so I cannot think about this. What I can do is look things up.'

/** Issues of the workspace that share a longer word with what was said. */
export function lookUp(call: Call, words: string) {
  const telling = [...new Set(words.match(/[\p{L}\d-]{4,}/gu) ?? [])].slice(0, 12)
  if (telling.length === 0) return []
  const where = all([
    visible({ call, issue: 'i', today: '' }),
    any(telling.map((word) => searchCondition(call, 'i', word))),
  ])
  return call.store.db
    .all(
      `SELECT i.* FROM issues i WHERE i.workspace_id = ? AND ${where.sql}
       ORDER BY i.status_category IN ('done', 'closed'), i.updated_at DESC LIMIT 4`,
      [call.workspace.id, ...where.values],
    )
    .map((row) => toIssue(row))
}

/** Answers in the chat, or in the discussion, that the run came from. */
export function answerWith(run: Run): string {
  const { call, summary, plan, discussion } = run
  const found = lookUp(call, summary)
  const lines = found.map((issue) => `- [${identifierOf(call, issue)} ${issue.title}](mention://issue/${issue.id})`)
  const looked = lines.length > 0 ? `These issues seem to be about it:\n\n${lines.join('\n')}` : 'No issue is about it.'
  const content = plan.reply ?? `${apology} ${looked}`
  const doc = discussion && docs.find(call.store, discussion.docId)
  if (doc) say(call, doc, { content, parent_id: discussion.threadId })
  else answerInChat(run, content, found)
  return content
}

function answerInChat({ call, id, chatSessionId = '' }: Run, content: string, found: StoredIssue[]): void {
  const started = call.store.db.get<{ started_at: string }>('SELECT started_at FROM tasks WHERE id = ?', [id])
  reply(call, chatSessionId, {
    content,
    task_id: id,
    elapsed_ms: Date.parse(call.store.now()) - Date.parse(started?.started_at ?? call.store.now()),
    quick_actions: found.slice(0, 2).map((issue, index) => ({
      label: `More about ${identifierOf(call, issue)}`,
      prompt: `What else is known about ${identifierOf(call, issue)}, “${issue.title}”?`,
      primary: index === 0,
    })),
  })
}
