export const projectKeys = {
  all: (ws: string) => ['projects', ws] as const,
  list: (ws: string) => ['projects', ws, 'list'] as const,
  detail: (ws: string, id: string) => ['projects', ws, 'detail', id] as const,
  subscription: (ws: string, id: string) => ['projects', ws, 'subscription', id] as const,
  activity: (ws: string, id: string) => ['projects', ws, 'activity', id] as const,
}
