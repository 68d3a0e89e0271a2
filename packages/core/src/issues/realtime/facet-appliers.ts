/*
 * Writes changed labels, metadata, custom properties or reactions into the cached copies of an
 * issue, and refetches lists that may depend on them. The three event handlers first call
 * refetchForUnversionedIssueEvent and patch nothing if it returns true. Labels, metadata and
 * reactions each have their own recorded revision, which is checked before a patch and recorded
 * after it. patchIssueLabels and patchIssueReactions only change cached data, so callers that need
 * lists refetched must do that themselves. The two list functions at the end fit the `update`
 * parameter of patchIssueReactions, where returning the same array means that nothing changed.
 */
import type { QueryClient } from '@tanstack/react-query'
import { refresh, writeEntry } from '../../cache/entries.ts'
import { refreshArchivedInboxMatches } from '../../inbox/cache/archive-matches.ts'
import { patchInboxIssueProjection } from '../../inbox/cache/issue-projection.ts'
import { labelKeys } from '../../labels/keys.ts'
import { invalidateProjectProgress } from '../../projects/refreshes.ts'
import type { Issue, IssueLabel, IssueReaction } from '../../types/issue.ts'
import { issueEntryIndex } from '../cache/entry-index.ts'
import { changeCopies, patchIssueProperties, patchIssueSnapshot } from '../cache/issue-patches.ts'
import {
  invalidateGroupsOfIssues,
  invalidateIssueLabelDerivatives,
  invalidateLastActivitySortedIssueLists,
  invalidatePropertyWindowQueries,
  invalidateUpdatedAtSortedIssueLists,
} from '../cache/list-refreshes.ts'
import { underPendingWrites } from '../cache/pending-writes.ts'
import {
  isOlderThanRecordedAuxiliaryProjection,
  onIssueAuxiliaryRevision,
  refetchForUnversionedIssueEvent,
} from '../cache/revisions.ts'
import { isNewer } from '../cache/seen-revisions.ts'
import { issueKeys } from '../keys.ts'

/**
 * Applies changes of an issue's parts: labels, metadata, custom properties and reactions. The server always sends the
 * complete part after a change.
 */

type Revision = number | undefined

export function onIssueLabelsChanged(
  cache: QueryClient,
  ws: string,
  issueId: string,
  labels: IssueLabel[],
  revision: Revision,
): void {
  // These two come before the revision check, because they are needed whether the labels are
  // patched below or refetched.
  void refreshArchivedInboxMatches(cache, ws)
  invalidateProjectProgress(cache, ws)
  if (refetchForUnversionedIssueEvent(cache, ws, issueId, revision)) {
    // The issue's own label list is cached under labelKeys, so it is refreshed here by name before
    // returning.
    refresh(cache, labelKeys.byIssue(ws, issueId))
    return
  }
  patchIssueLabels(cache, ws, issueId, labels, revision)
  invalidateIssueLabelDerivatives(cache, ws)
  invalidateLastActivitySortedIssueLists(cache, ws)
}

interface IssueLabelsAnswer {
  labels: IssueLabel[]
  issue_revision?: number
}

/** Replaces the issue's labels in all cached copies. Omit the revision for an optimistic change and its rollback. */
export function patchIssueLabels(
  cache: QueryClient,
  ws: string,
  issueId: string,
  said: IssueLabel[],
  revision?: number,
): void {
  if (isOlderThanRecordedAuxiliaryProjection(cache, ws, issueId, revision, 'labels')) return
  // A list without a revision is used exactly as given, so that a rollback restores what the
  // caller passed. A list from the server goes through the pending writes first.
  const { labels } =
    revision === undefined ? { labels: said } : underPendingWrites(cache, ws, issueId, { labels: said })
  patchIssueSnapshot(cache, ws, issueId, { labels }, revision)
  patchInboxIssueProjection(cache, ws, issueId, { label_ids: labels.map(({ id }) => id) })
  // Updates a label entry that is already held and never builds one. With a held revision of 8, an
  // event with revision 6 leaves the entry as it is.
  writeEntry<IssueLabelsAnswer>(cache, labelKeys.byIssue(ws, issueId), (held) => {
    if (!held || (revision !== undefined && !isNewer(revision, held.issue_revision))) return held
    // An optimistic change keeps the held revision. If that is 5, the server's answer with
    // revision 6 still counts as newer and replaces the optimistic labels.
    return { ...held, labels, issue_revision: revision ?? held.issue_revision }
  })
  onIssueAuxiliaryRevision(cache, ws, issueId, revision, 'labels')
}

export function onIssueMetadataChanged(
  cache: QueryClient,
  ws: string,
  issueId: string,
  metadata: Record<string, unknown>,
  revision: Revision,
): void {
  if (refetchForUnversionedIssueEvent(cache, ws, issueId, revision)) return
  // An event that arrives late must not overwrite newer metadata, and it also skips the refreshes
  // below.
  if (isOlderThanRecordedAuxiliaryProjection(cache, ws, issueId, revision, 'metadata')) return
  patchIssueSnapshot(cache, ws, issueId, { metadata }, revision)
  onIssueAuxiliaryRevision(cache, ws, issueId, revision, 'metadata')
  invalidateLastActivitySortedIssueLists(cache, ws)
  invalidateUpdatedAtSortedIssueLists(cache, ws)
  refresh(cache, issueKeys.myAll(ws))
  refresh(cache, issueKeys.tableAll(ws))
}

/** Applies an issue's custom properties from an event or a response. */
export function onIssuePropertiesChanged(
  cache: QueryClient,
  ws: string,
  issueId: string,
  properties: Record<string, unknown>,
  revision: Revision,
): void {
  if (refetchForUnversionedIssueEvent(cache, ws, issueId, revision)) return
  // The event has the complete properties, so without this step it could undo a change that the
  // user has made but the server has not yet confirmed.
  const shown = underPendingWrites(cache, ws, issueId, { properties })
  patchIssueProperties(cache, ws, issueId, shown.properties, revision)
  invalidateLastActivitySortedIssueLists(cache, ws)
  invalidateUpdatedAtSortedIssueLists(cache, ws)
  invalidateGroupsOfIssues(cache, ws)
  invalidatePropertyWindowQueries(cache, ws)
}

/**
 * Changes the reactions to an issue, which only its detail entry contains. `update` must return the same list if it
 * changes nothing.
 */
export function patchIssueReactions(
  cache: QueryClient,
  ws: string,
  issueId: string,
  update: (reactions: IssueReaction[]) => IssueReaction[],
  revision: Revision,
): void {
  if (isOlderThanRecordedAuxiliaryProjection(cache, ws, issueId, revision, 'reactions')) return
  const change = (issue: Issue): Issue => {
    // Compares with each copy's own revision, in addition to the check above. A change without a
    // revision is applied to every detail copy.
    if (revision !== undefined && !isNewer(revision, issue.revision)) return issue
    const held = issue.reactions ?? []
    const reactions = update(held)
    // Returning the same object tells changeCopies that this copy is unchanged. This also holds
    // for an issue without reactions, because `held` is then the very array that `update`
    // received.
    return reactions === held ? issue : { ...issue, reactions }
  }
  for (const entry of issueEntryIndex(cache).holding(ws, issueId))
    if (entry.shape.kind === 'detail') changeCopies(cache, entry, issueId, change)
  onIssueAuxiliaryRevision(cache, ws, issueId, revision, 'reactions')
}

/**
 * Adding the same reaction twice, for example from a response and from its event, keeps one,
 * because the ids are compared.
 */
export const addReactionToList = (reactions: IssueReaction[], added: IssueReaction): IssueReaction[] =>
  reactions.some(({ id }) => id === added.id) ? reactions : [...reactions, added]

export function removeReactionFromList(
  reactions: IssueReaction[],
  removed: Pick<IssueReaction, 'emoji' | 'actor_type' | 'actor_id'>,
): IssueReaction[] {
  // Matches by emoji and actor, because `removed` has no id. A reaction stays if any of the three
  // differs: removing one member's heart keeps another member's heart and the first member's other
  // emojis.
  const left = reactions.filter(
    ({ emoji, actor_type, actor_id }) =>
      emoji !== removed.emoji || actor_type !== removed.actor_type || actor_id !== removed.actor_id,
  )
  return left.length === reactions.length ? reactions : left
}
