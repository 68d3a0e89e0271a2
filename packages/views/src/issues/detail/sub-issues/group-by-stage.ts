import type { Issue } from '@quorvel/core/types/issue.ts'

export interface StageGroup {
  /** Null for issues without a stage. */
  stage: number | null
  items: Issue[]
}

/** Groups sub-issues by ascending stage. Those without a stage come last. */
export function groupSubIssuesByStage(children: readonly Issue[]): StageGroup[] {
  const byStage = Map.groupBy(children, ({ stage }) => stage ?? null)
  return [...byStage]
    .map(([stage, items]) => ({ stage, items }))
    .toSorted((a, b) => (a.stage ?? Infinity) - (b.stage ?? Infinity))
}
