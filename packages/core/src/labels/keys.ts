export const labelKeys = {
  all: (ws: string) => ['labels', ws] as const,
  list: (ws: string) => ['labels', ws, 'list'] as const,
  ofIssue: (ws: string, issueId: string) => ['labels', ws, 'issue', issueId] as const,
}
