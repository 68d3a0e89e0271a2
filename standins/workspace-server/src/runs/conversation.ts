/*
 * Answers a message by searching for issues instead of using a model. lookUp picks search words
 * and queries the issues, wordFindings turns the result into a list of mentions, and
 * answerInDiscussion combines both and posts the text under the thread of a document.
 */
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

/** Returns issues that have a longer word in common with the message. */
export function lookUp(call: Call, words: string) {
  // Takes runs of at least four letters, digits or hyphens, without duplicates and at most 12.
  // 'Fix the login-page' gives only 'login-page'.
  const telling = [...new Set(words.match(/[\p{L}\d-]{4,}/gu) ?? [])].slice(0, 12)
  if (telling.length === 0) return []
  const where = all([
    visible({ call, issue: 'i', today: '' }),
    any(telling.map((word) => searchCondition(call, 'i', word))),
  ])
  // The IN test yields 0 or 1, so issues that are neither done nor closed come first, and the
  // latest update decides within each group.
  return call.store.db
    .all(
      `SELECT i.* FROM issues i WHERE i.workspace_id = ? AND ${where.sql}
       ORDER BY i.status_category IN ('done', 'closed'), i.updated_at DESC LIMIT 4`,
      [call.workspace.id, ...where.values],
    )
    .map((row) => toIssue(row))
}

/** Composes the agent's answer about the issues that it has found. */
export function wordFindings(call: Call, found: StoredIssue[]): string {
  const lines = found.map((issue) => `- [${identifierOf(call, issue)} ${issue.title}](mention://issue/${issue.id})`)
  const looked = lines.length > 0 ? `These issues seem to be about it:\n\n${lines.join('\n')}` : 'No issue is about it.'
  return `${apology} ${looked}`
}

/** Posts the agent's answer in the document's discussion, and returns it. */
export function answerInDiscussion({ call, summary, plan, discussion }: Run): string {
  // A fixed reply in the plan skips the search.
  const content = plan.reply ?? wordFindings(call, lookUp(call, summary))
  const doc = discussion && docs.find(call.store, discussion.docId)
  // If the document can't be found, nothing is posted but the text is still returned.
  if (doc) say(call, doc, { content, parent_id: discussion.threadId })
  return content
}
