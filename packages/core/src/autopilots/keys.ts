export const autopilotKeys = {
  all: (ws: string) => ['autopilots', ws] as const,
  list: (ws: string) => ['autopilots', ws, 'list'] as const,
  detail: (ws: string, id: string) => ['autopilots', ws, 'detail', id] as const,
}
