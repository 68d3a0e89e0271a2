/*
 * Answers the two search routes for one workspace and for what the calling user may see. Both read
 * the query string through readQuery and return an empty list when there is no phrase. Issues are
 * matched, ranked and paged by one SQL statement, and each row then gets its excerpts. Projects
 * are loaded, filtered, ranked and paged in memory. A change to the ranking on one side only makes
 * the results differ from those of the local copy.
 */
import type { WorkspaceCall } from '../engine/call.ts'
import { canSee, sightOfCall } from '../engine/people.ts'
import { inWorkspace } from '../engine/routes.ts'
import { without } from '../engine/without.ts'
import { identifierOf, type StoredIssue, toIssue } from '../issues/issue.ts'
import { visible } from '../issues/query/filters.ts'
import { showIssues } from '../issues/show.ts'
import { projects, type StoredProject } from '../projects/projects.ts'

/**
 * Searches issues and projects. The client also searches its local copy, with the same order: relevance, status,
 * last change. This is a separate implementation in SQL, so that a test can compare both.
 */

/** The fields of an issue in search results, local copies and events. */
export const foundIssue = (call: WorkspaceCall, issue: StoredIssue) => ({
  ...without(issue, 'priority_rank', 'status_before_duplicate', 'duplicate_of_id', 'blocked_count'),
  identifier: identifierOf(call, issue),
  duplicate_of: issue.duplicate_of_id ? showIssues(call, [issue], 'row')[0]?.duplicate_of : null,
})
export const foundProject = (project: StoredProject) => without(project, 'member_ids', 'resources', 'settings')

/**
 * The filter drops the empty parts that spaces at either end produce.
 */
const wordsOf = (text: string): string[] => text.split(/\s+/u).filter(Boolean)
const isIn = (text: string, words: readonly string[]) => words.every((word) => text.includes(word))

function readQuery(call: WorkspaceCall) {
  const q = call.query.get('q') ?? ''
  // The phrase keeps its outer spaces and is searched for as typed. Only the number is read from
  // trimmed text.
  const phrase = q.toLowerCase()
  const words = wordsOf(phrase)
  // Accepts a bare number or one behind a prefix, and drops leading zeros: "LRK-482" and "xyz-482"
  // both give 482, and "007" gives 7. The prefix is not compared with the workspace's own. "0"
  // does not match and gives null.
  const [, number] = /^(?:[a-z][a-z\d]*-)?0*([1-9]\d*)$/i.exec(q.trim()) ?? []
  // A missing, unreadable or negative limit ends as 20, and 500 is cut to 50.
  const limit = Number(call.query.get('limit')) || 0
  return {
    phrase,
    words: words.length > 1 ? words : [],
    /** Escaped for LIKE, although it is compared with whole titles. Clients depend on this behaviour. */
    exact: phrase.replaceAll(/[\\%_]/g, (sign) => `\\${sign}`),
    number: number ? Number(number) : null,
    limit: limit > 0 ? Math.min(50, limit) : 20,
    offset: Math.max(0, Number(call.query.get('offset')) || 0),
  }
}

/** Returns the text around the phrase or the first word found, from 40 characters before to 80 after. */
export function excerpt(whole: string, query: string): string {
  const lower = whole.toLowerCase()
  const phrase = query.toLowerCase()
  const places = [phrase, ...wordsOf(phrase)].map((sought) => ({ sought, at: lower.indexOf(sought) }))
  // The whole phrase wins even if one of its words occurs earlier. Otherwise the word that comes
  // first in the text is taken: for "red car" in "a car is red" that is "car", at 2.
  const found = places[0]!.at >= 0 ? places[0] : places.filter(({ at }) => at >= 0).toSorted((a, b) => a.at - b.at)[0]
  // Splitting into code points keeps an emoji whole and counts it as one character.
  const characters = Array.from(whole)
  if (!found || found.sought === '') return characters.length > 120 ? `${characters.slice(0, 120).join('')}...` : whole
  // indexOf counts UTF-16 units, so the place is converted to code points before it is used on the
  // array.
  const at = Array.from(lower.slice(0, found.at)).length
  // A match of 5 characters at 100 gives the characters from 60 up to 185, with dots in front, and
  // dots behind if the text is longer than 185.
  const end = at + Array.from(found.sought).length + 80
  return [at > 40 && '...', characters.slice(Math.max(0, at - 40), end).join(''), end < characters.length && '...']
    .filter(Boolean)
    .join('')
}

/**
 * Builds an SQL condition that holds when one text contains every word. The argument is pasted
 * into the statement, so it must be a column expression and never user input. The query around it
 * must have q in its FROM. Without the check of q.several, an empty word list would match every
 * text.
 */
const hasWords = (text: string) =>
  `(q.several AND NOT EXISTS (SELECT 1 FROM json_each(q.words) WHERE instr(${text}, value) = 0))`

/** The texts are stored in lower case, because SQLite's own functions only convert ASCII letters. */
const issueSearch = (seen: string, isOpen: boolean) => `
  WITH q AS (SELECT ? AS phrase, ? AS exact, ? AS number, ? AS words, ? AS several),
  said AS (
    SELECT c.issue_id, max(instr(t.content, q.phrase) > 0) AS phrase, max(${hasWords('t.content')}) AS words
    FROM q, comments c JOIN comment_texts t ON t.rowid = c.seq
    WHERE c.workspace_id = ? AND c.deleted_at IS NULL GROUP BY c.issue_id
  ),
  found AS (
    SELECT i.*, i.number = q.number AS by_number, t.title = q.exact AS by_title, instr(t.title, q.phrase) AS title_at,
      ${hasWords('t.title')} AS title_words, instr(coalesce(t.description, ''), q.phrase) > 0 AS in_description,
      ${hasWords(`coalesce(t.description, '')`)} AS description_words,
      coalesce(said.phrase, 0) AS in_comment, coalesce(said.words, 0) AS comment_words,
      (q.several AND NOT EXISTS (
        SELECT 1 FROM json_each(q.words) word
        WHERE instr(t.title, word.value) = 0 AND instr(coalesce(t.description, ''), word.value) = 0 AND NOT EXISTS (
          SELECT 1 FROM comments c JOIN comment_texts ct ON ct.rowid = c.seq
          WHERE c.issue_id = i.id AND c.deleted_at IS NULL AND instr(ct.content, word.value) > 0))) AS spread
    FROM q, issues i JOIN issue_texts t ON t.rowid = i.seq LEFT JOIN said ON said.issue_id = i.id
    WHERE i.workspace_id = ? AND ${seen} ${isOpen ? `AND i.status_category NOT IN ('done', 'closed')` : ''}
  )
  SELECT *, CASE WHEN title_at OR title_words THEN 'title' WHEN in_description OR description_words THEN 'description' ELSE 'comment' END
    AS match_source
  FROM found WHERE title_at OR in_description OR in_comment OR by_number OR spread
  ORDER BY
    status = 'cancelled' AND NOT by_title AND by_number IS NOT TRUE,
    CASE WHEN by_number THEN 0 WHEN by_title THEN 1 WHEN title_at = 1 THEN 2 WHEN title_at THEN 3 WHEN title_words THEN 4
      WHEN in_description THEN 5 WHEN description_words THEN 6 WHEN in_comment THEN 7 WHEN comment_words THEN 8 ELSE 9 END,
    CASE status WHEN 'in_progress' THEN 0 WHEN 'in_review' THEN 1 WHEN 'todo' THEN 2 WHEN 'blocked' THEN 3
      WHEN 'backlog' THEN 4 WHEN 'done' THEN 5 WHEN 'cancelled' THEN 6 ELSE 7 END,
    updated_at DESC, id LIMIT ? OFFSET ?`

/**
 * The columns that the search adds to those of the issue. They must be taken off before a row is
 * turned into an issue, so a column added to the statement belongs here too.
 */
const extras = [
  'by_number',
  'by_title',
  'title_at',
  'title_words',
  'in_description',
  'description_words',
  'in_comment',
  'comment_words',
  'spread',
  'match_source',
] as const

/**
 * The WHERE clause of the statement needs no test for title_words, description_words or
 * comment_words, because each of them implies spread: every word occurs somewhere in the title,
 * the description or the comments. Words that are split between these places rank last, at 9. A
 * number match ranks first, even for a cancelled issue. by_number is null when the query has no
 * number, hence IS NOT TRUE in the order.
 */
function searchIssues(call: WorkspaceCall) {
  const { phrase, exact, number, words, limit, offset } = readQuery(call)
  if (phrase === '') return { issues: [] }
  const { db } = call.store
  // The alias must be the one that the statement gives to the issues table.
  const seen = visible({ call, issue: 'i', today: '' })
  const wordList = JSON.stringify(words)
  const several = words.length > 0 ? 1 : 0
  // The values follow the order of the placeholders: five for q, the workspace for the comments,
  // the workspace for the issues, the values of the visibility condition, then the page. Moving a
  // condition in the statement means moving its value here.
  const rows = db.all(issueSearch(seen.sql, call.query.get('include_closed') !== 'true'), [
    phrase,
    exact,
    number,
    wordList,
    several,
    call.workspace.id,
    call.workspace.id,
    ...seen.values,
    limit,
    offset,
  ])
  return {
    issues: rows.map((row) => {
      const issue = toIssue(without(row, ...extras))
      const source = row['match_source']
      // Runs for each row, whatever its source, and takes the newest comment that matches on its
      // own. If the words are spread over several comments, none does, and the row has no comment
      // snippet.
      const comment = db.get<{ content: string }>(
        `WITH q AS (SELECT ? AS phrase, ? AS words, ? AS several)
         SELECT c.content FROM q, comments c JOIN comment_texts t ON t.rowid = c.seq
         WHERE c.issue_id = ? AND c.deleted_at IS NULL AND (instr(t.content, q.phrase) > 0 OR ${hasWords('t.content')})
         ORDER BY c.created_at DESC, c.id DESC LIMIT 1`,
        [phrase, wordList, several, issue.id],
      )
      // The match is made in the lower-case copy, but the quotation comes from the comment as it
      // was written.
      const quoted = comment?.content && excerpt(comment.content, phrase)
      const isDescribed = Boolean(issue.description && (row['in_description'] || row['description_words']))
      return {
        ...foundIssue(call, issue),
        match_source: source,
        ...(quoted && { matched_comment_snippet: quoted, ...(source === 'comment' && { matched_snippet: quoted }) }),
        ...(isDescribed && { matched_description_snippet: excerpt(issue.description ?? '', phrase) }),
      }
    }),
  }
}

function searchProjects(call: WorkspaceCall) {
  const { store, workspace, query } = call
  const { phrase, exact, words, limit, offset } = readQuery(call)
  if (phrase === '') return { projects: [] }
  const sight = sightOfCall(call)
  const rated = projects
    .list(store, { workspaceId: workspace.id })
    .filter(({ id }) => canSee(sight, id))
    .filter(({ status }) => query.get('include_closed') === 'true' || !['completed', 'cancelled'].includes(status))
    .filter(({ archived_at }) => query.get('include_archived') === 'true' || !archived_at)
    .flatMap((project) => {
      // Both sides are in lower case, as the phrase is. A missing description counts as empty
      // text.
      const [title, description] = [project.title.toLowerCase(), (project.description ?? '').toLowerCase()]
      const hasSeveral = words.length > 0
      // Ordered from best to worst, because the first true entry decides the tier. The checks of
      // hasSeveral are needed since every() is true for an empty list.
      const tiers = [
        title === exact,
        title.startsWith(phrase),
        title.includes(phrase),
        hasSeveral && isIn(title, words),
        description.includes(phrase),
        hasSeveral && words.every((word) => title.includes(word) || description.includes(word)),
      ]
      const tier = tiers.indexOf(true)
      if (tier < 0) return []
      // An exact title is never put aside. Otherwise cancelled projects come after the rest, and
      // archived ones after those. Both parts are single digits, so comparing them as text works:
      // a weak match "05" still precedes a cancelled "11".
      const putAside = tier === 0 ? 0 : project.archived_at ? 2 : Number(project.status === 'cancelled')
      return [{ project, tier, order: `${putAside}${tier}` }]
    })
    .toSorted(
      (one, other) =>
        one.order.localeCompare(other.order) ||
        Date.parse(other.project.updated_at ?? '') - Date.parse(one.project.updated_at ?? '') ||
        (one.project.id < other.project.id ? -1 : 1),
    )
  // The page is cut after sorting, so the offset counts ranked projects. Tiers 4 and 5 needed the
  // description to match, and only they get an excerpt of it.
  return {
    projects: rated.slice(offset, offset + limit).map(({ project, tier }) => ({
      ...foundProject(project),
      match_source: tier < 4 ? 'title' : 'description',
      ...(tier >= 4 && project.description && { matched_snippet: excerpt(project.description, phrase) }),
    })),
  }
}

export const searchRoutes = [
  inWorkspace('GET /api/issues/search', searchIssues),
  inWorkspace('GET /api/projects/search', searchProjects),
]
