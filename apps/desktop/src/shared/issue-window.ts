import type { IssueWindowContext, IssueWindowRequest } from '@quorvel/core/desktop/bridge.ts'
import { recordOf } from '@quorvel/core/lib/is-record.ts'
import { parseWorkspaceSlug } from './workspace-window.ts'

export const ISSUE_REF_PATTERN = /^[A-Za-z0-9][A-Za-z0-9_-]{0,127}$/
export const MAX_ISSUE_WINDOW_PATH_LENGTH = 2048
export const MAX_ISSUE_WINDOW_TITLE_LENGTH = 256
export const issueWindowSwitch = '--quorvel-issue-window='

// A dummy base for resolving paths. The ".invalid" domain can never exist.
const placeholderOrigin = 'https://issue-window.invalid'

/**
 * Parses the path of an issue window: /workspace/issues/reference with an optional query and fragment. Rejects anything
 * else.
 */
export function parseIssueWindowPath(value: unknown): Omit<IssueWindowContext, 'kind' | 'title'> | undefined {
  if (typeof value !== 'string' || !value.startsWith('/') || value.startsWith('//')) return undefined
  try {
    const url = new URL(value, placeholderOrigin)
    if (url.origin !== placeholderOrigin) return undefined
    const [, workspacePart = '', route, issuePart = '', ...rest] = url.pathname.split('/')
    const workspaceSlug = parseWorkspaceSlug(decodeURIComponent(workspacePart))
    const issueId = decodeURIComponent(issuePart)
    if (!workspaceSlug || route !== 'issues' || !ISSUE_REF_PATTERN.test(issueId) || rest.length > 0) return undefined
    const path = `/${workspaceSlug}/issues/${encodeURIComponent(issueId)}${url.search}${url.hash}`
    return path.length > MAX_ISSUE_WINDOW_PATH_LENGTH ? undefined : { path, workspaceSlug, issueId }
  } catch {
    return undefined // not a valid URL or percent encoding
  }
}

export function parseIssueWindowRequest(value: unknown): IssueWindowContext | undefined {
  const { path, title } = recordOf(value)
  if (typeof path !== 'string' || path.length > MAX_ISSUE_WINDOW_PATH_LENGTH) return undefined
  const place = parseIssueWindowPath(path)
  if (!place) return undefined
  const name = typeof title === 'string' ? title.trim().slice(0, MAX_ISSUE_WINDOW_TITLE_LENGTH) : ''
  return {
    kind: 'issue',
    path: place.path,
    title: name || 'Issue',
    workspaceSlug: place.workspaceSlug,
    issueId: place.issueId,
  }
}

/** Leaves out the title, because other users of the machine can read the arguments of a process. */
export function encodeIssueWindowArgument(request: IssueWindowRequest): string {
  const context = parseIssueWindowRequest(request)
  if (!context) throw new Error('Invalid issue window request')
  return issueWindowSwitch + encodeURIComponent(JSON.stringify({ path: context.path }))
}
