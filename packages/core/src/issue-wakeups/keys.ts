import type { QueryKey } from '@tanstack/react-query'

/** Wakeup rules. Mutations invalidate by these prefixes. */
export const wakeupKeys = {
  workspace: (ws: string) => ['workspace-wakeups', ws] as const,
  issues: (ws: string) => ['issue-wakeups', ws] as const,
  issue: (ws: string, issueId: string) => ['issue-wakeups', ws, issueId] as const,
  summaries: (ws: string) => ['issue-wakeup-summaries', ws] as const,
  paused: (ws: string) => ['issue-wakeup-paused', ws] as const,
  counts: (ws: string) => ['issue-wakeup-counts', ws] as const,
  runsAll: (ws: string) => ['issue-wakeup-runs', ws] as const,
  runs: (ws: string, issueId: string) => ['issue-wakeup-runs', ws, issueId] as const,
}

/** Built-in rules: those of single issues, and the workspace's defaults. */
export const systemWakeupKeys = {
  issues: (ws: string) => ['issue-system-wakeups', ws] as const,
  issue: (ws: string, issueId: string) => ['issue-system-wakeups', ws, issueId] as const,
  defaults: (ws: string) => ['workspace-system-wakeups', ws] as const,
}

/** All query keys that hold wakeup rules of the workspace. */
export const wakeupFamilies = (ws: string): QueryKey[] => {
  const { workspace, issues, summaries, paused, counts, runsAll } = wakeupKeys
  return [
    workspace,
    issues,
    summaries,
    paused,
    counts,
    runsAll,
    systemWakeupKeys.issues,
    systemWakeupKeys.defaults,
  ].map((family) => family(ws))
}
