import { z } from 'zod'
import type { Issue, IssuePriority, IssueReaction } from '../../types/issue.ts'
import { lenient, number, record, text, word } from './fields.ts'

/**
 * Validates only the fields that every issue has. Long lists are parsed here while a person waits, so the many optional
 * fields are passed through unchecked.
 */
export const IssueSchema: z.ZodType<Issue> = record({
  id: z.string(),
  workspace_id: text,
  number,
  identifier: text,
  title: text,
  status: text,
  priority: lenient(word<IssuePriority>(), 'none'),
  position: number,
  created_at: text,
  updated_at: text,
})

export const IssueReactionSchema: z.ZodType<IssueReaction & { issue_revision?: number }> = record({
  id: z.string(),
  emoji: z.string(),
  actor_type: word<IssueReaction['actor_type']>(),
  actor_id: text,
})
