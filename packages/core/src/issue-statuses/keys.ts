/**
 * Cache keys for statuses: `all` is a prefix of `list`, so invalidating it reaches the list too.
 */
export const issueStatusKeys = {
  all: (ws: string) => ['issue-statuses', ws] as const,
  list: (ws: string) => ['issue-statuses', ws, 'list'] as const,
}
