export const runtimeKeys = {
  all: (ws: string) => ['runtimes', ws] as const,
  listMine: (ws: string) => ['runtimes', ws, 'mine'] as const,
  list: (ws: string) => ['runtimes', ws, 'all'] as const,
}
/** Agent programs of the workspace's own. */
export const runtimeProfileKeys = { all: (ws: string) => ['runtime-profiles', ws] as const }
/** Hosted machines. */
export const cloudRuntimeKeys = {
  all: (ws: string) => ['cloud-runtime', ws] as const,
  nodes: (ws: string) => ['cloud-runtime', ws, 'nodes'] as const,
}

// What a runtime itself has told. Its id is the same in every workspace.
export const runtimeModelsKeys = {
  all: () => ['runtime-models'] as const,
  forRuntime: (runtimeId: string) => ['runtime-models', runtimeId] as const,
}
export const runtimeLocalSkillsKeys = {
  all: () => ['runtime-local-skills'] as const,
  forRuntime: (runtimeId: string) => ['runtime-local-skills', runtimeId] as const,
}
