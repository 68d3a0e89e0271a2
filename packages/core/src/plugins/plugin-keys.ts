/** Cache keys of plugins. All entries of a workspace have the same prefix, which every write refreshes. */
export const pluginKeys = {
  all: (ws: string) => ['workspaces', ws, 'plugins'] as const,
  installed: (ws: string) => [...pluginKeys.all(ws), 'installed'] as const,
  packages: (ws: string) => [...pluginKeys.all(ws), 'packages'] as const,
  invocations: (ws: string, installationId: string) => [...pluginKeys.all(ws), installationId, 'invocations'] as const,
  mcpTools: (ws: string, installationId: string, hookKey: string) =>
    [...pluginKeys.all(ws), installationId, 'mcp', hookKey] as const,
}
