export const quickActionKeys = {
  all: (ws: string) => ['quick-actions', ws] as const,
  list: (ws: string, includeArchived = false) => ['quick-actions', ws, 'list', includeArchived] as const,
}
