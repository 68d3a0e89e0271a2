import type { IssueSearchResult, ProjectSearchResult } from '@quorvel/core/api/endpoints/search.ts'
import { matchesPinyin } from '@quorvel/core/lib/pinyin.ts'
import { isIssueDirectHit } from '@quorvel/core/search/direct-hits.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'

/**
 * One scale for everything that the palette finds, from 0 (no match) to 100 (the very name), so that groups of different kinds can be
 * ordered. Every query comes trimmed and in lower case.
 */

export interface ScoredHit<Item> {
  item: Item
  score: number
}

const WORD_SPLIT = /[\s\-_/.,:;()[\]"'“”]+/
/** Words that stand for everybody. */
const ALL_MEMBERS_WORDS = ['everyone', 'everybody', 'members', 'people', 'team', '成员', '成員', '所有人']
const MIN_ROLE_LENGTH = 3
/** A keyword is not on screen, so it counts less than the same match in the label. */
const KEYWORD_WEIGHT = 0.7
/** For what was found in a text other than the title. */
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

/** For a row that other words find as well. */
export const scoreRow = (label: string, keywords: readonly string[], query: string): number =>
  Math.max(scoreText(label, query), ...keywords.map((keyword) => scoreText(keyword, query) * KEYWORD_WEIGHT))

/** The best ones first; equal ones keep their order. */
export const rank = <Item>(items: readonly Item[], scoreOf: (item: Item) => number, limit: number): ScoredHit<Item>[] =>
  items
    .map((item) => ({ item, score: scoreOf(item) }))
    .filter(({ score }) => score > 0)
    .toSorted((one, other) => other.score - one.score)
    .slice(0, limit)

/** The search has found it, so it never scores 0. */
export const issueScore = (issue: Pick<IssueSearchResult, 'identifier' | 'title'>, query: string): number =>
  isIssueDirectHit(issue, query) ? 100 : scoreText(issue.title, query) || ELSEWHERE
export const projectScore = ({ title }: Pick<ProjectSearchResult, 'title'>, query: string): number =>
  scoreText(title, query) || ELSEWHERE

/** Whether a row of a palette page answers the typed text. Everything does while there is none. */
export function matchesRow(label: string, keywords: readonly string[], typed: string): boolean {
  const query = typed.trim().toLowerCase()
  return query === '' || scoreRow(label, keywords, query) > 0
}
