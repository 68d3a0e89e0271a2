import type { Issue, IssueBlockerRef, IssueLabel, IssueReaction } from '@quorvel/core/types/issue.ts'
import type { Call } from '../engine/call.ts'
import { canSee, sightOfCall } from '../engine/people.ts'
import { type Edge, edgesInto, edgesOutOf } from './blockers.ts'
import { identifierOf, type StoredIssue } from './issue.ts'
import { without } from '../engine/without.ts'
import { sourceContextOf } from './source-context.ts'

/**
 * "whole" has all fields. Rows of lists have no reactions, and only "preview" includes the start of the
 * description, which cards show.
 */
export type Shape = 'whole' | 'preview' | 'row'
const previewLength = 2000

type Linked = Pick<StoredIssue, 'id' | 'number' | 'title' | 'status' | 'status_category' | 'project_id'>

/** Converts issues to their API format. Lists, single responses and events all use this function. */
export function showIssues(call: Call, stored: StoredIssue[], shape: Shape): Issue[] {
  if (stored.length === 0) return []
  const { store } = call
  const ids = stored.map(({ id }) => id)
  const sight = sightOfCall(call)
  const labels = labelsOf(call, ids)
  const into = edgesInto(store, ids)
  const outOf = edgesOutOf(store, ids)
  const linked = new Map(
    store.db
      .all<Linked>(
        `SELECT id, number, title, status, status_category, project_id FROM issues
         WHERE id IN (SELECT value FROM json_each(?))`,
        [
          JSON.stringify([
            ...into.map(({ blocker_id }) => blocker_id),
            ...outOf.map(({ issue_id }) => issue_id),
            ...stored.flatMap(({ duplicate_of_id }) => duplicate_of_id ?? []),
          ]),
        ],
      )
      .filter(({ project_id }) => canSee(sight, project_id))
      .map((issue) => [issue.id, issue]),
  )
  const reference = (id: string, via: Edge['via']): IssueBlockerRef[] => {
    const other = linked.get(id)
    if (!other) return []
    const { title, status } = other
    return [{ id, identifier: identifierOf(call, other), title, status, closed: isFinished(other), via }]
  }

  return stored.map((issue) => {
    const { duplicate_of_id, description } = issue
    const original = duplicate_of_id ? linked.get(duplicate_of_id) : undefined
    return {
      ...without(issue, 'priority_rank', 'status_before_duplicate', 'duplicate_of_id', 'description'),
      identifier: identifierOf(call, issue),
      ...(shape === 'whole' && { description, reactions: reactionsOf(call, issue.id) }),
      ...(shape === 'preview' && { description: description?.slice(0, previewLength) ?? null }),
      labels: labels.get(issue.id) ?? [],
      blocked_by: unique(
        into.filter((edge) => edge.issue_id === issue.id).flatMap((edge) => reference(edge.blocker_id, edge.via)),
      ),
      blocking: unique(
        outOf.filter((edge) => edge.blocker_id === issue.id).flatMap((edge) => reference(edge.issue_id, edge.via)),
      ),
      duplicate_of: original
        ? { id: original.id, identifier: identifierOf(call, original), title: original.title }
        : null,
    }
  })
}

export function showIssue(call: Call, issue: StoredIssue): Issue {
  const source_context = sourceContextOf(call, issue.id)
  return { ...(showIssues(call, [issue], 'whole')[0] as Issue), ...(source_context && { source_context }) }
}

export const isFinished = ({ status_category }: Pick<StoredIssue, 'status_category'>): boolean =>
  status_category === 'done' || status_category === 'closed'

const unique = (references: IssueBlockerRef[]) =>
  [...new Map(references.toReversed().map((one) => [one.id, one])).values()].toReversed()

export function labelsOf({ store }: Pick<Call, 'store'>, issueIds: string[]): Map<string, IssueLabel[]> {
  const found = new Map<string, IssueLabel[]>()
  const rows = store.db.all<IssueLabel & { issue_id: string }>(
    `SELECT issue_id, records.id, document ->> 'name' AS name, document ->> 'color' AS color
     FROM issue_labels JOIN records ON records.id = label_id
     WHERE issue_id IN (SELECT value FROM json_each(?)) ORDER BY name COLLATE NOCASE`,
    [JSON.stringify(issueIds)],
  )
  for (const { issue_id, ...label } of rows) found.set(issue_id, [...(found.get(issue_id) ?? []), label])
  return found
}

export const reactionsOf = ({ store }: Pick<Call, 'store'>, subjectId: string): IssueReaction[] =>
  store.db.all<IssueReaction>(
    'SELECT id, emoji, actor_type, actor_id, created_at FROM reactions WHERE subject_id = ? ORDER BY created_at, id',
    [subjectId],
  )
