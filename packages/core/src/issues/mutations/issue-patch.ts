import type { IssueUpdate } from '../../api/endpoints/issues.ts'
import { omit } from '../../lib/omit.ts'
import type { IssuePatch } from '../cache/issue-change.ts'

/** Fields that steer the request, or whose outcome only the server knows. */
const NOT_SHOWN = [
  'suppress_run',
  'stop_previous_assignee_runs',
  'enter_workflow_step',
  'duplicate_of_issue_id',
  'description',
  'description_base',
  'title_base',
  'blocked_by',
  'remove_blocked_by',
  'expected_revision',
  'attachment_ids',
] as const satisfies (keyof IssueUpdate)[]

/** What a write shows before the server has answered. */
export const shownAtOnce = (update: IssueUpdate): IssuePatch => omit(update, NOT_SHOWN)
