/*
 * Holds issues, comments and projects in maps by id and answers a search by scanning them. An
 * issue search reads the query, gathers the comment matches per issue in one pass, then rates the
 * issues from their own texts and those matches, and keeps just the best for the requested page.
 * Projects are filtered, rated and sorted in one method. Smaller ranks come first in both. Single
 * entries are stored and removed through `#put` and `#remove`, which keep the byte total in step.
 */
import { issueBehavesAsAny } from '../../issues/status-category.ts'
import { byCodeUnits } from '../../lib/by-code-units.ts'
import { parseSearchQueryNumber } from '../direct-hits.ts'
import type { IndexedComment, IndexedIssue, IndexedProject, IndexSearchParams, SearchHit } from './search-records.ts'
import { escapeLike, splitSearchTerms, timestampMicros, utf8Length } from './search-text.ts'
import { TopK } from './top-k.ts'

/** Texts are stored in lower case, so that only the query must be converted for a search. */
interface IssueEntry {
  id: string
  number: number
  status: string
  terminal: boolean
  title: string
  description: string
  updatedAt: number
  /**
   * The UTF-8 size of the texts as received, before they are put in lower case. It is kept so that
   * replacing or removing the entry subtracts exactly what it added.
   */
  bytes: number
}
interface CommentEntry {
  id: string
  issueId: string
  content: string
  createdAt: number
  bytes: number
}
interface ProjectEntry {
  id: string
  status: string
  archived: boolean
  title: string
  description: string
  updatedAt: number
  bytes: number
}

/**
 * The position in the list is the rank: 0 for `in_progress`, 6 for `cancelled`. A status that
 * isn't listed gets 7 and so comes last among equally relevant issues.
 */
const STATUS_RANK = new Map(
  ['in_progress', 'in_review', 'todo', 'blocked', 'backlog', 'done', 'cancelled'].map((status, rank) => [status, rank]),
)
const CUSTOM_STATUS_RANK = 7
const DEFAULT_LIMIT = 20
const MAX_LIMIT = 50

/**
 * A limit that is missing, 0 or negative becomes 20, and 200 becomes 50. A negative offset becomes
 * 0.
 */
const pageOf = ({ limit = 0, offset = 0 }: IndexSearchParams) => ({
  limit: limit > 0 ? Math.min(limit, MAX_LIMIT) : DEFAULT_LIMIT,
  offset: Math.max(0, offset),
})

interface Query {
  phrase: string
  /** Empty unless the query has several words. */
  terms: readonly string[]
  exactTitle: string
  number: number | undefined
}

/**
 * For a single word, a test by terms would only repeat the test for the phrase, so the list of
 * terms stays empty.
 */
function readQuery(q: string): Query {
  const phrase = q.toLowerCase()
  const terms = splitSearchTerms(phrase)
  return {
    phrase,
    terms: terms.length > 1 ? terms : [],
    exactTitle: escapeLike(phrase),
    number: parseSearchQueryNumber(q),
  }
}

/**
 * `every` is true for an empty list. Without the check of the length, a query of one word would
 * match any text.
 */
const hasAll = (text: string, terms: readonly string[]): boolean =>
  terms.length > 0 && terms.every((term) => text.includes(term))

/** The matches in all comments of one issue. */
interface CommentMatches {
  hasPhrase: boolean
  /** By search term: whether any comment contains it. */
  terms: boolean[]
  /** Whether a single comment contains all terms. */
  hasAllTerms: boolean
  /**
   * The newest comment with the phrase or all terms. It stays undefined if no single comment holds
   * more than some of the terms.
   */
  snippet: CommentEntry | undefined
}

interface IssueCandidate extends SearchHit {
  cancelledRank: number
  relevance: number
  statusRank: number
  updatedAt: number
}

/**
 * A difference of 0 passes the decision to the next rank. The cancelled rank comes before
 * relevance, so a cancelled issue with the phrase inside its title follows an open one with the
 * phrase only in a comment. The id settles ties, so that consecutive pages neither repeat nor skip
 * an issue while the index is unchanged.
 */
const compareIssueCandidates = (one: IssueCandidate, other: IssueCandidate): number =>
  one.cancelledRank - other.cancelledRank ||
  one.relevance - other.relevance ||
  one.statusRank - other.statusRank ||
  other.updatedAt - one.updatedAt ||
  byCodeUnits(one.id, other.id)

/** An in-memory index of one workspace, with the same search rules as the server. */
export class SearchIndexEngine {
  readonly #issues = new Map<string, IssueEntry>()
  readonly #comments = new Map<string, CommentEntry>()
  readonly #projects = new Map<string, ProjectEntry>()
  #textBytes = 0

  get size() {
    return { issues: this.#issues.size, comments: this.#comments.size, projects: this.#projects.size }
  }

  /** The total size of titles, descriptions and comments in UTF-8. */
  get textBytes(): number {
    return this.#textBytes
  }

  clear(): void {
    this.#issues.clear()
    this.#comments.clear()
    this.#projects.clear()
    this.#textBytes = 0
  }

  upsertIssue(record: IndexedIssue): void {
    const { id, number, status, title, description } = record
    this.#put(this.#issues, {
      id,
      number,
      status,
      terminal: issueBehavesAsAny(record, ['done', 'closed']),
      title: title.toLowerCase(),
      description: (description ?? '').toLowerCase(),
      updatedAt: timestampMicros(record.search_updated_at || record.updated_at),
      bytes: utf8Length(title) + utf8Length(description ?? ''),
    })
  }

  upsertComment({ id, issue_id, content, created_at }: IndexedComment): void {
    this.#put(this.#comments, {
      id,
      issueId: issue_id,
      content: content.toLowerCase(),
      createdAt: timestampMicros(created_at),
      bytes: utf8Length(content),
    })
  }

  upsertProject(record: IndexedProject): void {
    const { id, status, title, description, archived_at } = record
    this.#put(this.#projects, {
      id,
      status,
      archived: Boolean(archived_at),
      title: title.toLowerCase(),
      description: (description ?? '').toLowerCase(),
      updatedAt: timestampMicros(record.search_updated_at || record.updated_at),
      bytes: utf8Length(title) + utf8Length(description ?? ''),
    })
  }

  /** Deletes issues and their comments. */
  deleteIssues(ids: readonly string[]): void {
    if (ids.length === 0) return
    const gone = new Set(ids)
    for (const id of gone) this.#remove(this.#issues, id)
    // All comments are scanned once for the whole batch, because they aren't grouped by issue. A
    // `Map` allows entries to be deleted while it is iterated.
    for (const { id, issueId } of this.#comments.values()) if (gone.has(issueId)) this.#remove(this.#comments, id)
  }

  deleteComment(id: string): void {
    this.#remove(this.#comments, id)
  }

  deleteProject(id: string): void {
    this.#remove(this.#projects, id)
  }

  #put<Entry extends { id: string; bytes: number }>(entries: Map<string, Entry>, entry: Entry): void {
    // Adds only the difference to a replaced entry: 130 bytes in place of 100 add 30.
    this.#textBytes += entry.bytes - (entries.get(entry.id)?.bytes ?? 0)
    entries.set(entry.id, entry)
  }

  #remove(entries: Map<string, { bytes: number }>, id: string): void {
    this.#textBytes -= entries.get(id)?.bytes ?? 0
    entries.delete(id)
  }

  searchIssues(params: IndexSearchParams): SearchHit[] {
    const query = readQuery(params.q)
    if (query.phrase === '') return []
    const { limit, offset } = pageOf(params)
    const comments = this.#matchComments(query)
    // An offset of 20 with a limit of 20 needs the best 40, of which the first 20 are then cut
    // off.
    const best = new TopK(offset + limit, compareIssueCandidates)
    for (const issue of this.#issues.values()) {
      if (issue.terminal && !params.include_closed) continue
      const candidate = rateIssue(issue, query, comments.get(issue.id))
      if (candidate) best.offer(candidate)
    }
    return best
      .sorted()
      .slice(offset)
      .map(({ id, matchSource, snippetCommentId }) => ({ id, matchSource, snippetCommentId }))
  }

  /** Searches all comments in one pass, and groups the matches by issue. */
  #matchComments({ phrase, terms }: Query): Map<string, CommentMatches> {
    const found = new Map<string, CommentMatches>()
    for (const comment of this.#comments.values()) {
      const { issueId, content } = comment
      const hasPhrase = content.includes(phrase)
      const held = terms.map((term) => content.includes(term))
      // A comment with just one of several terms is kept, because the others may be in the title,
      // the description or another comment.
      if (!hasPhrase && !held.includes(true)) continue
      let matches = found.get(issueId)
      if (!matches) {
        matches = { hasPhrase: false, terms: terms.map(() => false), hasAllTerms: false, snippet: undefined }
        found.set(issueId, matches)
      }
      const hasAllTerms = held.length > 0 && !held.includes(false)
      matches.hasPhrase ||= hasPhrase
      matches.hasAllTerms ||= hasAllTerms
      for (const [index, holds] of held.entries()) if (holds) matches.terms[index] = true
      if ((hasPhrase || hasAllTerms) && isNewer(comment, matches.snippet)) matches.snippet = comment
    }
    return found
  }

  searchProjects(params: IndexSearchParams): SearchHit[] {
    const { phrase, terms, exactTitle } = readQuery(params.q)
    if (phrase === '') return []
    const { limit, offset } = pageOf(params)
    const found = [...this.#projects.values()].flatMap((project) => {
      const { id, status, archived, title, description, updatedAt } = project
      if (!params.include_closed && (status === 'completed' || status === 'cancelled')) return []
      if (!params.include_archived && archived) return []
      const inTitle = title.includes(phrase)
      const allInTitle = hasAll(title, terms)
      const inDescription = description.includes(phrase)
      // For "login page", "login" may be in the title and "page" in the description. This also
      // covers a title or description that holds all terms, so the check below needs no separate
      // test for them.
      const isSpread = terms.length > 0 && terms.every((term) => title.includes(term) || description.includes(term))
      if (!inTitle && !inDescription && !isSpread) return []
      const isExact = title === exactTitle
      // Stays 5 if the terms are spread over title and description, or all in the description
      // without forming the phrase.
      let relevance = 5
      if (isExact) relevance = 0
      else if (title.startsWith(phrase)) relevance = 1
      else if (inTitle) relevance = 2
      else if (allInTitle) relevance = 3
      else if (inDescription) relevance = 4
      // An exact title is never moved back, even for an archived or cancelled project. Otherwise
      // archived projects come after cancelled ones.
      const cancelledRank = isExact ? 0 : archived ? 2 : Number(status === 'cancelled')
      const matchSource = inTitle || allInTitle ? ('title' as const) : ('description' as const)
      return [{ id, matchSource, cancelledRank, relevance, updatedAt }]
    })
    return found
      .toSorted(
        (one, other) =>
          one.cancelledRank - other.cancelledRank ||
          one.relevance - other.relevance ||
          other.updatedAt - one.updatedAt ||
          byCodeUnits(one.id, other.id),
      )
      .slice(offset, offset + limit)
      .map(({ id, matchSource }) => ({ id, matchSource }))
  }
}

/**
 * Equal times are decided by the id, so the snippet doesn't depend on the order in which comments
 * were stored.
 */
const isNewer = (comment: CommentEntry, other: CommentEntry | undefined): boolean =>
  !other || comment.createdAt > other.createdAt || (comment.createdAt === other.createdAt && comment.id > other.id)

/** Rates how well an issue matches a query. Undefined if it doesn't match. */
function rateIssue(
  { id, number, status, title, description, updatedAt }: IssueEntry,
  { phrase, terms, exactTitle, number: sought }: Query,
  comments: CommentMatches | undefined,
): IssueCandidate | undefined {
  const inTitle = title.includes(phrase)
  const allInTitle = hasAll(title, terms)
  const isTitle = inTitle || allInTitle
  // The description is only read if the title doesn't match. No match is lost by this, because a
  // title with the phrase or all terms is sufficient by itself.
  const inDescription = !isTitle && description.includes(phrase)
  const allInDescription = !isTitle && hasAll(description, terms)
  const isNumber = sought !== undefined && number === sought
  const isSpread =
    terms.length > 0 &&
    terms.every(
      (term, index) => title.includes(term) || (!isTitle && description.includes(term)) || comments?.terms[index],
    )
  if (!inTitle && !inDescription && !comments?.hasPhrase && !isNumber && !isSpread) return undefined

  const isExact = title === exactTitle
  // Stays 9 if no single text holds the phrase or all terms, and only the places together do.
  let relevance = 9
  if (isNumber) relevance = 0
  else if (isExact) relevance = 1
  else if (title.startsWith(phrase)) relevance = 2
  else if (inTitle) relevance = 3
  else if (allInTitle) relevance = 4
  else if (inDescription) relevance = 5
  else if (allInDescription) relevance = 6
  else if (comments?.hasPhrase) relevance = 7
  else if (comments?.hasAllTerms) relevance = 8
  return {
    id,
    relevance,
    cancelledRank: Number(status === 'cancelled' && !isExact && !isNumber),
    statusRank: STATUS_RANK.get(status) ?? CUSTOM_STATUS_RANK,
    updatedAt,
    matchSource: isTitle ? 'title' : inDescription || allInDescription ? 'description' : 'comment',
    snippetCommentId: comments?.snippet?.id,
  }
}
