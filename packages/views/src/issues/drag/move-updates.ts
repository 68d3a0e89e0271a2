import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'

/** The issues directly above and below the place where a card was dropped. The server puts it between them. */
export interface MoveAnchors {
  before_id: string | null
  after_id: string | null
}

/** What a move changes. `position` only serves this page until the server has answered. */
export type MovePatch = Pick<
  IssueUpdate,
  'status' | 'project_id' | 'assignee_type' | 'assignee_id' | 'parent_issue_id'
> & { position: number }

export type MoveUpdates = MovePatch & MoveAnchors & Pick<IssueUpdate, 'stop_previous_assignee_runs'>

/** `onSettled` is called when the request has ended, however it ended. A failure is shown by the surface. */
export type MoveIssue = (issueId: string, updates: MoveUpdates, onSettled: () => void) => void
