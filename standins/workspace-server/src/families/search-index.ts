/*
 * Supplies a client with a copy of the issues, comments and projects that the user can see, and
 * then keeps the copy current. The manifest gives the size of the text and a position in the list
 * of changes, the snapshot gives the data page by page, and later requests give what has changed
 * since a position. The snapshot carries no position, so the one from the manifest must be fetched
 * before the first page, or changes made during the copying would be missed.
 */
import type { WorkspaceCall } from '../engine/call.ts'
import type { Row } from '../engine/database.ts'
import { number, optional, readFields, text } from '../engine/fields.ts'
import { canSee, sightOfCall } from '../engine/people.ts'
import { refuse } from '../engine/refusal.ts'
import { forMembers } from '../engine/routes.ts'
import { toIssue } from '../issues/issue.ts'
import { visible } from '../issues/query/filters.ts'
import { projects } from '../projects/projects.ts'
import { foundIssue, foundProject } from './search.ts'

const MOST_ISSUES = 1000
const MOST_CHANGES = 1000

/**
 * Returns a position in the list of changes. It contains the id of the database, because a recreated one has the
 * same record ids but not the old changes.
 */
function cursorAt({ store }: WorkspaceCall, seq: number): string {
  // For example '7-42' for database 7 and change 42.
  return `${store.db.get<{ value: number }>(`SELECT value FROM counters WHERE name = 'database'`)?.value}-${seq}`
}

function lastChange({ store, workspace }: WorkspaceCall): number {
  const query = 'SELECT max(seq) AS seq FROM changes WHERE workspace_id = ?'
  // The maximum is null in a workspace without changes, which then counts as position 0.
  return store.db.get<{ seq: number | null }>(query, [workspace.id])?.seq ?? 0
}

/**
 * The column name goes straight into the SQL, so its type allows just these two. The condition for
 * visible issues refers to the alias i, which the join must therefore keep.
 */
const commentsOf = (call: WorkspaceCall, column: 'id' | 'issue_id', ids: readonly unknown[]) => {
  const seen = visible({ call, issue: 'i', today: '' })
  return call.store.db.all(
    `SELECT c.id, c.issue_id, c.content, c.author_type, c.author_id, c.created_at, c.updated_at
     FROM comments c JOIN issues i ON i.id = c.issue_id
     WHERE c.deleted_at IS NULL AND ${seen.sql} AND c.${column} IN (SELECT value FROM json_each(?))`,
    [...seen.values, JSON.stringify(ids)],
  )
}

const seenProjects = (call: WorkspaceCall) => {
  const sight = sightOfCall(call)
  return projects
    .list(call.store, { workspaceId: call.workspace.id })
    .filter(({ id }) => canSee(sight, id))
    .map(foundProject)
}

const issuesOf = (call: WorkspaceCall, rows: Row[]) => rows.map((row) => foundIssue(call, toIssue(row)))

function manifest(call: WorkspaceCall) {
  // Counts bytes, not characters. A missing description counts as 0, because adding null would
  // drop the title from the sum as well.
  const bytes = call.store.db.get<{ bytes: number }>(
    `SELECT (SELECT coalesce(sum(octet_length(title) + coalesce(octet_length(description), 0)), 0) FROM issues WHERE workspace_id = ?1)
       + (SELECT coalesce(sum(octet_length(content)), 0) FROM comments WHERE workspace_id = ?1 AND deleted_at IS NULL)
       + (SELECT coalesce(sum(octet_length(document ->> 'title') + coalesce(octet_length(document ->> 'description'), 0)), 0)
          FROM records WHERE kind = 'project' AND workspace_id = ?1) AS bytes`,
    [call.workspace.id],
  )
  return { text_bytes: bytes?.bytes ?? 0, cursor: cursorAt(call, lastChange(call)) }
}

function snapshot(call: WorkspaceCall) {
  const after = Number(call.query.get('after_number')) || 0
  // A missing limit becomes 500, and 2000 is cut to 1000.
  const limit = Math.min(MOST_ISSUES, Number(call.query.get('limit')) || 500)
  const seen = visible({ call, issue: 'i', today: '' })
  // Pages continue after an issue number and not at an offset, so an issue that disappears between
  // two requests doesn't shift the rest.
  const rows = call.store.db.all(
    `SELECT i.* FROM issues i WHERE workspace_id = ? AND number > ? AND ${seen.sql} ORDER BY number LIMIT ?`,
    [call.workspace.id, after, ...seen.values, limit],
  )
  // Projects come with the first page only. With 1200 issues and a limit of 500, the pages hold
  // 500, 500 and 200, and the short one sets done. If the last page is exactly full, an empty one
  // follows, which repeats the position it was given.
  return {
    issues: issuesOf(call, rows),
    comments: commentsOf(
      call,
      'issue_id',
      rows.map((row) => row['id']),
    ),
    projects: after === 0 ? seenProjects(call) : [],
    done: rows.length < limit,
    next_after_number: Number(rows.at(-1)?.['number'] ?? after),
  }
}

function changes(call: WorkspaceCall) {
  const { cursor = '', limit = 500 } = readFields(
    { cursor: optional(text()), limit: optional(number) },
    call.body,
    true,
  ) as { cursor?: string; limit?: number }
  // The part after the dash, so '7-42' gives 42. Without a cursor, reading begins at 0.
  const from = Number(cursor.split('-').at(-1))
  // After a backup has been restored, positions can lie in the future.
  if (cursor !== '' && (cursor !== cursorAt(call, from) || from > lastChange(call)))
    return refuse(410, 'This copy does not fit the data any more.', { code: 'cursor_expired' })
  const { store, workspace } = call
  const most = Math.min(MOST_CHANGES, limit)
  const rows = store.db.all<{ seq: number; kind: string; record_id: string; deleted: number }>(
    'SELECT * FROM changes WHERE workspace_id = ? AND seq > ? ORDER BY seq LIMIT ?',
    [workspace.id, from, most],
  )
  // The list of changes supplies only the ids. The records are read as they are now, so a client
  // gets the latest state and not the steps in between.
  const ids = (kind: string) => rows.filter((row) => row.kind === kind).map(({ record_id }) => record_id)
  const seen = visible({ call, issue: 'i', today: '' })
  const issueRows = store.db.all(
    `SELECT i.* FROM issues i WHERE id IN (SELECT value FROM json_each(?)) AND ${seen.sql}`,
    [JSON.stringify(ids('issue')), ...seen.values],
  )
  const changedProjects = new Set(ids('project'))
  const found = {
    issues: issuesOf(call, issueRows),
    comments: commentsOf(call, 'id', ids('comment')),
    projects: seenProjects(call).filter(({ id }) => changedProjects.has(id)),
  }
  // Records that the user can't see any more are reported as deleted.
  const lost = (kind: string, left: readonly { id?: unknown }[]) => {
    // If issues a and b have changed and only a was found, b is reported as deleted. This covers
    // records that are really gone as well as hidden ones.
    const known = new Set(left.map(({ id }) => id))
    return ids(kind).filter((id) => !known.has(id))
  }
  // The position moves past all rows that were read, and stays put if there were none. A page that
  // is exactly full sets has_more even if nothing follows; the next request then returns no
  // changes.
  return {
    ...found,
    deleted: {
      issues: lost('issue', found.issues),
      comments: lost('comment', found.comments),
      projects: lost('project', found.projects),
    },
    cursor: cursorAt(call, rows.at(-1)?.seq ?? from),
    has_more: rows.length === most,
  }
}

/** Not available to guests: their local copy would keep the data of a project that they have lost access to. */
export const searchIndexRoutes = [
  forMembers('GET /api/search-index/manifest', manifest),
  forMembers('GET /api/search-index/snapshot', snapshot),
  forMembers('POST /api/search-index/changes', changes),
]
