import type { IssueSearchResult, ProjectSearchResult } from '@quorvel/core/api/endpoints/search.ts'
import { matchesPinyin } from '@quorvel/core/lib/pinyin.ts'
import { isIssueDirectHit } from '@quorvel/core/search/direct-hits.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'

/**
 * Scores for all search results of the palette, from 0 (no match) to 100 (exact match), so that groups of different types can be sorted.
 * Queries must be trimmed and in lower case.
 */

export interface ScoredHit<Item> {
  item: Item
  score: number
}

const WORD_SPLIT = /[\s\-_/.,:;()[\]"'“”]+/
/** Queries that match the option for all members. */
const ALL_MEMBERS_WORDS = ['everyone', 'everybody', 'members', 'people', 'team', '成员', '成員', '所有人']
const MIN_ROLE_LENGTH = 3
/** Matches in keywords count less than matches in the visible label. */
const KEYWORD_WEIGHT = 0.7
/** The score for a match outside the title. */
const ELSEWHERE = 20

export function scoreText(text: string, query: string): number {
  if (query === '' || text === '') return 0
  const lower = text.toLowerCase()
  if (lower === query) return 100
  if (lower.startsWith(query)) return 80
  if (lower.split(WORD_SPLIT).some((word) => word.startsWith(query))) return 60
  if (lower.includes(query)) return 40
  return matchesPinyin(text, query) ? 30 : 0
}

export function memberScore({ name, email, role }: Pick<Member, 'name' | 'email' | 'role'>, query: string): number {
  const byName = scoreText(name, query)
  if (byName > 0 || query === '') return byName
  if (email.toLowerCase().includes(query)) return 40
  if (query.length < MIN_ROLE_LENGTH) return 0
  if (role.startsWith(query)) return 25
  return ALL_MEMBERS_WORDS.some((word) => word.startsWith(query)) ? 20 : 0
}

/** Scores a row that can also be found by keywords. */
export const scoreRow = (label: string, keywords: readonly string[], query: string): number =>
  Math.max(scoreText(label, query), ...keywords.map((keyword) => scoreText(keyword, query) * KEYWORD_WEIGHT))

/** Sorts items by score, highest first, and limits their number. Items with the same score keep their order. */
export const rank = <Item>(items: readonly Item[], scoreOf: (item: Item) => number, limit: number): ScoredHit<Item>[] =>
  items
    .map((item) => ({ item, score: scoreOf(item) }))
    .filter(({ score }) => score > 0)
    .toSorted((one, other) => other.score - one.score)
    .slice(0, limit)

/** The server has already matched the issue, so the score is never 0, even if neither identifier nor title matches. */
export const issueScore = (issue: Pick<IssueSearchResult, 'identifier' | 'title'>, query: string): number =>
  isIssueDirectHit(issue, query) ? 100 : scoreText(issue.title, query) || ELSEWHERE
export const projectScore = ({ title }: Pick<ProjectSearchResult, 'title'>, query: string): number =>
  scoreText(title, query) || ELSEWHERE

/** Whether a row of a palette page matches the typed text. An empty text matches every row. */
export function matchesRow(label: string, keywords: readonly string[], typed: string): boolean {
  const query = typed.trim().toLowerCase()
  return query === '' || scoreRow(label, keywords, query) > 0
}
