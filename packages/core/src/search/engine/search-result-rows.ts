/*
 * Turns an index record and its hit into a result row: the record without its search time, plus
 * the match source and excerpts around the query. The key of an excerpt is left out when there is
 * nothing to quote.
 */
import type { IndexedComment, IndexedIssue, IndexedProject, SearchHit } from './search-records.ts'
import { extractSnippet, splitSearchTerms } from './search-text.ts'

/** Creates results in the format of the server's search, so that callers can treat both alike. */

function descriptionContains(description: string, query: string): boolean {
  const [lower, phrase] = [description.toLowerCase(), query.toLowerCase()]
  // An empty description never matches, although any text includes an empty phrase.
  if (lower === '' || lower.includes(phrase)) return lower !== ''
  const terms = splitSearchTerms(phrase)
  // The words may stand apart and in any order, so "login bug" matches "Bug at login".
  return terms.length > 1 && terms.every((term) => lower.includes(term))
}

const withoutSearchTime = <Record extends { search_updated_at?: string | null }>({
  search_updated_at: _,
  ...record
}: Record) => record

export function toSearchIssueResult(record: IndexedIssue, hit: SearchHit, q: string, snippetComment?: IndexedComment) {
  const { matchSource } = hit
  const quoted = snippetComment?.content && extractSnippet(snippetComment.content, q)
  const description = record.description ?? ''
  // An issue found by its title or a comment still shows its description if that contains the
  // query too.
  const isDescriptionShown =
    description !== '' && (matchSource === 'description' || descriptionContains(description, q))
  return {
    ...withoutSearchTime(record),
    match_source: matchSource,
    ...(quoted && { matched_comment_snippet: quoted }),
    ...(quoted && matchSource === 'comment' && { matched_snippet: quoted }),
    ...(isDescriptionShown && { matched_description_snippet: extractSnippet(description, q) }),
  }
}

/**
 * Unlike for issues, the description is only quoted if it is the match source.
 */
export function toSearchProjectResult(record: IndexedProject, hit: SearchHit, q: string) {
  const { description } = record
  return {
    ...withoutSearchTime(record),
    match_source: hit.matchSource,
    ...(hit.matchSource === 'description' && description && { matched_snippet: extractSnippet(description, q) }),
  }
}
