export const runtimeKeys = {
  all: (ws: string) => ['runtimes', ws] as const,
  listMine: (ws: string) => ['runtimes', ws, 'mine'] as const,
  list: (ws: string) => ['runtimes', ws, 'all'] as const,
}
/** Custom agent programs of the workspace. */
export const runtimeProfileKeys = { all: (ws: string) => ['runtime-profiles', ws] as const }
/** Hosted machines. */
export const cloudRuntimeKeys = {
  all: (ws: string) => ['cloud-runtime', ws] as const,
  nodes: (ws: string) => ['cloud-runtime', ws, 'nodes'] as const,
}

// Data reported by a runtime. Runtime ids are unique across workspaces.
export const runtimeModelsKeys = {
  all: () => ['runtime-models'] as const,
  forRuntime: (runtimeId: string) => ['runtime-models', runtimeId] as const,
}
export const runtimeLocalSkillsKeys = {
  all: () => ['runtime-local-skills'] as const,
  forRuntime: (runtimeId: string) => ['runtime-local-skills', runtimeId] as const,
}
