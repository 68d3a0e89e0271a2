import type { QueryKey } from '@tanstack/react-query'

/** Rules that wake agents. Writers address them by these beginnings. */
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

/** The platform's own rules: as an issue has them, and as the workspace gives them to all of its issues. */
export const systemWakeupKeys = {
  issues: (ws: string) => ['issue-system-wakeups', ws] as const,
  issue: (ws: string, issueId: string) => ['issue-system-wakeups', ws, issueId] as const,
  defaults: (ws: string) => ['workspace-system-wakeups', ws] as const,
}

/** Every record of the workspace that tells of rules. */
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
