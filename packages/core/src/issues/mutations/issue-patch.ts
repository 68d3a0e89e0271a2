import type { IssueUpdate } from '../../api/endpoints/issues.ts'
import { omit } from '../../lib/omit.ts'
import type { IssuePatch } from '../cache/issue-change.ts'

/** Fields that aren't updated optimistically: options of the request, and fields whose result only the server knows. */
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

/** The fields that are updated optimistically. */
export const shownAtOnce = (update: IssueUpdate): IssuePatch => omit(update, NOT_SHOWN)
