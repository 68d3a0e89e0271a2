import type { PullRequest } from '@quorvel/core/api/endpoints/source-control.ts'

export const prLabel = ({ number }: PullRequest): string => `#${number}`

export const repositoryOf = ({ repo_owner, repo_name }: PullRequest): string => `${repo_owner}/${repo_name}`

/** Whether to show the number of changed lines and files. False if the server doesn't know them. */
export const shouldShowPullRequestStats = ({ additions, deletions, changed_files }: PullRequest): boolean =>
  additions + deletions + changed_files > 0

const escapePattern = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')

/** Removes the issue's identifier from a title, since the page already shows it. */
export function stripIssueKeyFromTitle(title: string, identifier: string): string {
  if (!identifier) return title
  const key = escapePattern(identifier)
  const rest = title
    .replace(new RegExp(`^\\s*${key}(?![\\w-])\\s*:?\\s*`, 'i'), '')
    .replace(new RegExp(`\\s*\\(${key}\\)\\s*$`, 'i'), '')
  return rest.trim() ? rest : title
}

/** Shortens large counts, so that 37600 becomes "37.6k". */
export function formatPullRequestDiffCount(count: number): string {
  if (count < 1000) return String(count)
  const thousands = count / 1000
  return `${thousands >= 100 ? Math.round(thousands) : thousands.toFixed(1).replace(/\.0$/, '')}k`
}
