import type { QueryClient } from '@tanstack/react-query'
import { refresh } from '../../cache/entries.ts'
import { labelKeys } from '../../labels/keys.ts'
import type { Issue, IssueLabel, IssueReaction } from '../../types/issue.ts'
import { issueKeys } from '../keys.ts'
import { issueUnreadKeys } from '../side-keys.ts'

/**
 * How committed changes of issues enter the cache: events from the server, and the answers to this page's own writes.
 */
// placeholder: patching the cached copies by revision, so that a change shows before anything is read again

type Revision = number | undefined

const refreshIssues = (cache: QueryClient, ws: string) => refresh(cache, issueKeys.all(ws))

export function onIssueCreated(cache: QueryClient, ws: string, _issue: Issue): void {
  refreshIssues(cache, ws)
}

/** A flag that is left out is found out from the cached copy. */
export interface IssueUpdateMeta {
  assigneeChanged?: boolean
  statusChanged?: boolean
  projectChanged?: boolean
}

export function onIssueUpdated(
  cache: QueryClient,
  ws: string,
  _copy: Partial<Issue> & { id: string },
  _meta: IssueUpdateMeta = {},
): void {
  refreshIssues(cache, ws)
}

export function onIssueDeleted(cache: QueryClient, ws: string, _issueId: string): void {
  refreshIssues(cache, ws)
}

/** Takes the whole map, as the server has it after the change. */
export function onIssuePropertiesChanged(
  cache: QueryClient,
  ws: string,
  _issueId: string,
  _properties: Record<string, unknown>,
  _revision: Revision,
): void {
  refreshIssues(cache, ws)
}

/** Takes the whole map, as the server has it after the change. */
export function onIssueMetadataChanged(
  cache: QueryClient,
  ws: string,
  _issueId: string,
  _metadata: Record<string, unknown>,
  _revision: Revision,
): void {
  refreshIssues(cache, ws)
}

export function onIssueLabelsChanged(
  cache: QueryClient,
  ws: string,
  issueId: string,
  _labels: IssueLabel[],
  _revision: Revision,
): void {
  refreshIssues(cache, ws)
  refresh(cache, labelKeys.ofIssue(ws, issueId))
}

/** `update` answers the very same list when it changes nothing. */
export function patchIssueReactions(
  cache: QueryClient,
  ws: string,
  issueId: string,
  _update: (reactions: IssueReaction[]) => IssueReaction[],
  _revision: Revision,
): void {
  refresh(cache, issueKeys.detail(ws, issueId))
}

export const addReactionToList = (reactions: IssueReaction[], added: IssueReaction): IssueReaction[] =>
  reactions.some(({ id }) => id === added.id) ? reactions : [...reactions, added]

export function removeReactionFromList(
  reactions: IssueReaction[],
  removed: Pick<IssueReaction, 'emoji' | 'actor_type' | 'actor_id'>,
): IssueReaction[] {
  const left = reactions.filter(
    ({ emoji, actor_type, actor_id }) =>
      emoji !== removed.emoji || actor_type !== removed.actor_type || actor_id !== removed.actor_id,
  )
  return left.length === reactions.length ? reactions : left
}

export function onIssueDuplicateMarkChanged(
  cache: QueryClient,
  ws: string,
  _issueId: string,
  _duplicateOf: string | null | undefined,
  _previously: string | null | undefined,
): void {
  refresh(cache, issueKeys.duplicatesAll(ws))
}

/** The issue has reached this revision through something beside it, such as a comment: older copies are stale. */
export function onIssueAuxiliaryRevision(cache: QueryClient, ws: string, issueId: string, _revision: Revision): void {
  invalidateIssueOwnerProjections(cache, ws, issueId)
}

/** Every cached copy of the issue. */
export function invalidateIssueOwnerProjections(cache: QueryClient, ws: string, _issueId: string): void {
  refreshIssues(cache, ws)
}

export function invalidateUpdatedAtSortedIssueLists(cache: QueryClient, ws: string): void {
  refreshIssues(cache, ws)
}

export function invalidateLastActivitySortedIssueLists(cache: QueryClient, ws: string): void {
  refreshIssues(cache, ws)
}

export function refreshIssueUnread(cache: QueryClient, ws: string): void {
  refresh(cache, issueUnreadKeys.all(ws))
}
