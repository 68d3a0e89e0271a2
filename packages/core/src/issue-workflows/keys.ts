export const issueWorkflowKeys = {
  all: (ws: string) => ['issue-workflows', ws] as const,
  list: (ws: string) => ['issue-workflows', ws, 'list'] as const,
}
