export const autopilotKeys = {
  all: (ws: string) => ['autopilots', ws] as const,
  list: (ws: string) => ['autopilots', ws, 'list'] as const,
  detail: (ws: string, id: string) => ['autopilots', ws, 'detail', id] as const,
  runs: (ws: string, id: string) => ['autopilots', ws, 'runs', id] as const,
  /** One run with the payload that started it. */
  run: (ws: string, id: string, runId: string) => ['autopilots', ws, 'run', id, runId] as const,
  deliveries: (ws: string, id: string) => ['autopilots', ws, 'deliveries', id] as const,
  /** One webhook request with its bodies. */
  delivery: (ws: string, id: string, deliveryId: string) => ['autopilots', ws, 'deliveries', id, deliveryId] as const,
  /** How the server reads a schedule that is being edited. */
  cronPreview: (ws: string, expr: string, tz: string) => ['autopilots', ws, 'cron-preview', expr, tz] as const,
}
