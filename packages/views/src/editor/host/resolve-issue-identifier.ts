import { issueIdentifierOptions } from '@quorvel/core/issues/queries/issue-identifier.ts'
import { getCurrentSlug } from '@quorvel/core/platform/workspace-identity.ts'
import { workspaceListOptions } from '@quorvel/core/workspace/workspace-list.ts'
import { isIssueIdentifier } from '@quorvel/ui/markdown/issue-identifiers.ts'
import type { QueryClient } from '@tanstack/react-query'
import type { ResolvedIssue } from '../extensions/identifier/issue-identifier-autolink.ts'

/** Finds the issue with this identifier in the current workspace. */
export async function resolveIssueIdentifier(cache: QueryClient, identifier: string): Promise<ResolvedIssue | null> {
  const slug = getCurrentSlug()
  if (!slug || !isIssueIdentifier(identifier)) return null
  const workspace = (await cache.query(workspaceListOptions())).find((one) => one.slug === slug)
  if (!workspace) return null
  const prefix = workspace.issue_prefix?.toUpperCase()
  if (prefix && !identifier.toUpperCase().startsWith(`${prefix}-`)) return null
  const issue = await cache.query(issueIdentifierOptions(workspace.id, identifier))
  return issue && { id: issue.id, identifier: issue.identifier }
}
