export const runtimeKeys = {
  all: (ws: string) => ['runtimes', ws] as const,
  listMine: (ws: string) => ['runtimes', ws, 'mine'] as const,
  list: (ws: string) => ['runtimes', ws, 'all'] as const,
}
