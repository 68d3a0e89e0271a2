/** Keys of the query for the whole workspace's active runs. Activity badges select their own runs from it. */
export const agentTaskSnapshotKeys = {
  all: (ws: string) => ['agent-task-snapshot', ws] as const,
  list: (ws: string) => ['agent-task-snapshot', ws, 'list'] as const,
}
export const agentActivityKeys = {
  all: (ws: string) => ['agent-activity', ws] as const,
  last30d: (ws: string) => ['agent-activity', ws, '30d'] as const,
}
export const agentRunCountsKeys = {
  all: (ws: string) => ['agent-run-counts', ws] as const,
  last30d: (ws: string) => ['agent-run-counts', ws, '30d'] as const,
}
export const agentTasksKeys = {
  all: (ws: string) => ['agent-tasks', ws] as const,
  of: (ws: string, agentId: string) => ['agent-tasks', ws, agentId] as const,
}
export const workspaceWorkingAgentsKeys = { all: (ws: string) => ['working-agents', ws] as const }
export const taskContextReceiptKeys = {
  all: (ws: string) => ['task-context-receipt', ws] as const,
  one: (ws: string, taskId: string) => ['task-context-receipt', ws, taskId] as const,
}
/** Keys of the unfinished conversations with the assistant that creates agents. */
export const agentBuilderSessionKeys = {
  all: (ws: string) => ['agent-builder', ws] as const,
  list: (ws: string) => ['agent-builder', ws, 'list'] as const,
  one: (ws: string, sessionId: string) => ['agent-builder', ws, 'one', sessionId] as const,
}
