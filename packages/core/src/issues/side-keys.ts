/**
 * Builds the query keys for several kinds of cached data. In each group, the longer keys start
 * with the parts of `all(ws)`, so invalidating that prefix reaches them too.
 */
export const subscribedIssueKeys = { all: (ws: string) => ['subscribed-issues', ws] as const }
export const issueUnreadKeys = { all: (ws: string) => ['issue-unread', ws] as const }

export const issueViewKeys = {
  all: (ws: string) => ['issue-views', ws] as const,
  everywhere: (ws: string) => ['issue-views', ws, 'everywhere'] as const,
  // A missing `scope_id` becomes null, so undefined and null share one entry: `{ scope_type:
  // 'team' }` ends in `'team', null`.
  list: (ws: string, { scope_type, scope_id }: { scope_type: string; scope_id?: string | null }) =>
    ['issue-views', ws, 'list', scope_type, scope_id ?? null] as const,
}

/** The page to which the view settings belong. */
export interface IssueViewPrefScope {
  scope_type: string
  scope_id?: string
}
export const issueViewPrefKeys = {
  all: (ws: string) => ['issue-view-preferences', ws] as const,
  scope: (ws: string, { scope_type, scope_id }: IssueViewPrefScope) =>
    ['issue-view-preferences', ws, scope_type, scope_id ?? null] as const,
}
