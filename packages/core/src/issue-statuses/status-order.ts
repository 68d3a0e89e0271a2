/*
 * Compares statuses by category, position, built-in before custom, built-in rank and key. A
 * difference of 0 is falsy, so `||` moves on to the next rule.
 */
import {
  BUILT_IN_RANK,
  CATEGORY_RANK,
  isBuiltInIssueStatus,
  normalizeIssueStatusCategory,
} from '../issues/status-category.ts'
import type { IssueStatus } from '../types/issue.ts'

/**
 * An unknown category ranks after the known ones.
 */
const categoryRank = ({ category }: IssueStatus): number => {
  const known = normalizeIssueStatusCategory(category)
  return known === null ? Object.keys(CATEGORY_RANK).length : CATEGORY_RANK[known]
}

/**
 * Without the fallback, an unknown key would give NaN, which `||` skips like 0.
 */
const builtInRank = ({ key }: IssueStatus): number =>
  isBuiltInIssueStatus(key) ? BUILT_IN_RANK[key] : Object.keys(BUILT_IN_RANK).length

/** Sorts statuses in the server's order. */
export const compareIssueStatusEntries = (a: IssueStatus, b: IssueStatus): number =>
  categoryRank(a) - categoryRank(b) ||
  a.position - b.position ||
  Number(b.is_system) - Number(a.is_system) ||
  (a.is_system && b.is_system ? builtInRank(a) - builtInRank(b) : 0) ||
  a.key.localeCompare(b.key)
