import type { Issue } from '@quorvel/core/types/issue.ts'

export interface StageGroup {
  /** Null for those without one. */
  stage: number | null
  items: Issue[]
}

/** The parts of an issue by the order in which they are worked on; those without a stage come last. */
export function groupSubIssuesByStage(children: readonly Issue[]): StageGroup[] {
  const byStage = Map.groupBy(children, ({ stage }) => stage ?? null)
  return [...byStage]
    .map(([stage, items]) => ({ stage, items }))
    .toSorted((a, b) => (a.stage ?? Infinity) - (b.stage ?? Infinity))
}
