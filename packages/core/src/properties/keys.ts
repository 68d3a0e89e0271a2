export const propertyKeys = {
  all: (ws: string) => ['properties', ws] as const,
  list: (ws: string) => ['properties', ws, 'list'] as const,
  withArchived: (ws: string) => ['properties', ws, 'with-archived'] as const,
  withUsage: (ws: string) => ['properties', ws, 'with-usage'] as const,
}
