import type { WorkspaceCall } from '../engine/call.ts'
import type { Row } from '../engine/database.ts'
import { number, optional, readFields, text } from '../engine/fields.ts'
import { canSee, sightOfCall } from '../engine/people.ts'
import { refuse } from '../engine/refusal.ts'
import { inWorkspace } from '../engine/routes.ts'
import { identifierOf, toIssue } from '../issues/issue.ts'
import { all, any, sql } from '../issues/query/condition.ts'
import { visible } from '../issues/query/filters.ts'
import { searchCondition, textCondition } from '../issues/query/search.ts'
import { showIssues } from '../issues/show.ts'
import { projects } from '../projects/projects.ts'

/** The text around the first of the words. */
function snippet(whole: string | null | undefined, words: string): string | undefined {
  const place = words
    .toLowerCase()
    .split(/\s+/)
    .map((word) => whole?.toLowerCase().indexOf(word) ?? -1)
    .find((found) => found >= 0)
  if (!whole || place === undefined) return undefined
  const [start, end] = [Math.max(0, place - 60), place + 120]
  return [start > 0 && '…', whole.slice(start, end).replaceAll(/\s+/g, ' '), end < whole.length && '…']
    .filter(Boolean)
    .join('')
}

const pageIn = ({ query }: WorkspaceCall): [limit: number, offset: number] => [
  Math.min(100, Number(query.get('limit')) || 20),
  Number(query.get('offset')) || 0,
]

function searchIssues(call: WorkspaceCall) {
  const words = call.query.get('q')?.trim() ?? ''
  if (!words) return { issues: [] }
  const from = { call, issue: 'i', today: '' }
  const inTitle = textCondition('issue_texts', ['title'], words)
  const inComment = textCondition('comment_texts', ['content'], words)
  const where = all([
    sql('i.workspace_id = ?', call.workspace.id),
    visible(from),
    ...(call.query.get('include_closed') === 'true' ? [] : [sql(`i.status_category NOT IN ('done', 'closed')`)]),
    any([
      searchCondition(call, 'i', words),
      sql(
        `i.id IN (SELECT issue_id FROM comments WHERE seq IN (SELECT rowid FROM comment_texts WHERE ${inComment.sql}))`,
        ...inComment.values,
      ),
    ]),
  ])
  // What is named so comes before what only speaks of it.
  const rows = call.store.db.all<Row & { comment: string | null }>(
    `SELECT i.*, (SELECT content FROM comments WHERE issue_id = i.id AND seq IN (SELECT rowid FROM comment_texts WHERE ${inComment.sql}) LIMIT 1) AS comment
     FROM issues i WHERE ${where.sql}
     ORDER BY i.seq IN (SELECT rowid FROM issue_texts WHERE ${inTitle.sql}) DESC, i.updated_at DESC, i.id LIMIT ? OFFSET ?`,
    [...inComment.values, ...where.values, ...inTitle.values, ...pageIn(call)],
  )
  const stored = rows.map(({ comment: _, ...row }) => toIssue(row))
  return {
    issues: showIssues(call, stored, 'row').map((issue, index) => {
      const description = snippet(stored[index]?.description, words)
      const comment = snippet(rows[index]?.comment, words)
      const isTitle =
        snippet(issue.title, words) !== undefined || issue.identifier.toLowerCase() === words.toLowerCase()
      return {
        ...issue,
        match_source: isTitle ? 'title' : description ? 'description' : 'comment',
        ...(description && { matched_description_snippet: description }),
        ...(comment && { matched_comment_snippet: comment }),
        ...((description ?? comment) && { matched_snippet: description ?? comment }),
      }
    }),
  }
}

function searchProjects(call: WorkspaceCall) {
  const { store, workspace, query } = call
  const words = query.get('q')?.trim().toLowerCase() ?? ''
  const sight = sightOfCall(call)
  const [limit, offset] = pageIn(call)
  const found = projects
    .list(store, { workspaceId: workspace.id, ...(query.get('include_archived') !== 'true' && { archived: false }) })
    .filter(({ id }) => canSee(sight, id))
    .filter(({ status }) => query.get('include_closed') === 'true' || !['completed', 'cancelled'].includes(status))
    .filter(({ title, description }) => words && `${title} ${description ?? ''}`.toLowerCase().includes(words))
  return {
    projects: found.slice(offset, offset + limit).map((project) => {
      const isTitle = project.title.toLowerCase().includes(words)
      const matched_snippet = isTitle ? undefined : snippet(project.description, words)
      return {
        ...(projects.show(call, project) as object),
        match_source: isTitle ? 'title' : 'description',
        ...(matched_snippet && { matched_snippet }),
      }
    }),
  }
}

const pick = <T, K extends keyof T>(record: T, fields: readonly K[]) =>
  Object.fromEntries(fields.map((field) => [field, record[field]])) as Pick<T, K>

const issueFields = [
  'id',
  'identifier',
  'number',
  'title',
  'description',
  'status',
  'status_category',
  'priority',
  'project_id',
  'assignee_type',
  'assignee_id',
  'updated_at',
] as const

/** What a page's own search index keeps of each record. */
function indexed(call: WorkspaceCall, issueRows: Row[], commentIds?: string[]) {
  const { store } = call
  const issues = issueRows.map((row) => {
    const issue = toIssue(row)
    return pick({ ...issue, identifier: identifierOf(call, issue) }, issueFields)
  })
  const seen = visible({ call, issue: 'i', today: '' })
  const comments = store.db.all(
    `SELECT comments.id, issue_id, content, author_type, author_id, comments.created_at, comments.updated_at FROM comments
     JOIN issues i ON i.id = issue_id
     WHERE comments.deleted_at IS NULL AND ${seen.sql} AND ${commentIds ? 'comments.id' : 'issue_id'} IN (SELECT value FROM json_each(?))`,
    [...seen.values, JSON.stringify(commentIds ?? issues.map(({ id }) => id))],
  )
  return { issues, comments }
}

const lastChange = ({ store, workspace }: WorkspaceCall) =>
  String(
    store.db.get<{ seq: number | null }>('SELECT max(seq) AS seq FROM changes WHERE workspace_id = ?', [workspace.id])
      ?.seq ?? 0,
  )

const indexedProjects = (call: WorkspaceCall) => {
  const sight = sightOfCall(call)
  return projects
    .list(call.store, { workspaceId: call.workspace.id })
    .filter(({ id }) => canSee(sight, id))
    .map((project) => pick(project, ['id', 'title', 'description', 'icon', 'status', 'updated_at']))
}

function snapshot(call: WorkspaceCall) {
  const after = Number(call.query.get('after_number')) || 0
  const limit = Math.min(1000, Number(call.query.get('limit')) || 500)
  const seen = visible({ call, issue: 'i', today: '' })
  const rows = call.store.db.all(
    `SELECT i.* FROM issues i WHERE workspace_id = ? AND number > ? AND ${seen.sql} ORDER BY number LIMIT ?`,
    [call.workspace.id, after, ...seen.values, limit],
  )
  return {
    ...indexed(call, rows),
    projects: after === 0 ? indexedProjects(call) : [],
    done: rows.length < limit,
    next_after_number: Number(rows.at(-1)?.['number'] ?? after),
  }
}

function changes(call: WorkspaceCall) {
  const { cursor = '', limit = 500 } = readFields(
    { cursor: optional(text()), limit: optional(number) },
    call.body,
    true,
  ) as {
    cursor?: string
    limit?: number
  }
  if (!/^\d*$/.test(cursor)) return refuse(410, 'This copy is too old to catch up.', { code: 'cursor_expired' })
  const { store, workspace } = call
  const rows = store.db.all<{ seq: number; kind: string; record_id: string; deleted: number }>(
    'SELECT * FROM changes WHERE workspace_id = ? AND seq > ? ORDER BY seq LIMIT ?',
    [workspace.id, Number(cursor), Math.min(1000, limit)],
  )
  const ids = (kind: string) =>
    rows.filter((row) => row.kind === kind && !row.deleted).map(({ record_id }) => record_id)
  const seen = visible({ call, issue: 'i', today: '' })
  const issueRows = store.db.all(
    `SELECT i.* FROM issues i WHERE id IN (SELECT value FROM json_each(?)) AND ${seen.sql}`,
    [JSON.stringify(ids('issue')), ...seen.values],
  )
  const found = { issues: indexed(call, issueRows).issues, comments: indexed(call, [], ids('comment')).comments }
  const known = new Set<unknown>([...found.issues, ...found.comments].map(({ id }) => id))
  // What the caller may not see any more leaves their copy as if it were deleted.
  const lost = (kind: string) =>
    rows.filter((row) => row.kind === kind && !known.has(row.record_id)).map(({ record_id }) => record_id)
  return {
    ...found,
    projects: indexedProjects(call).filter(({ id }) => ids('project').includes(id)),
    deleted: { issues: lost('issue'), comments: lost('comment'), projects: [] },
    cursor: String(rows.at(-1)?.seq ?? (cursor || lastChange(call))),
    has_more: rows.length === Math.min(1000, limit),
  }
}

export const searchRoutes = [
  inWorkspace('GET /api/issues/search', searchIssues),
  inWorkspace('GET /api/projects/search', searchProjects),
  inWorkspace('GET /api/search-index/manifest', (call) => ({
    text_bytes:
      call.store.db.get<{ bytes: number | null }>(
        'SELECT sum(length(title) + coalesce(length(description), 0)) AS bytes FROM issues WHERE workspace_id = ?',
        [call.workspace.id],
      )?.bytes ?? 0,
    cursor: lastChange(call),
  })),
  inWorkspace('GET /api/search-index/snapshot', snapshot),
  inWorkspace('POST /api/search-index/changes', changes),
]
