import type { Issue } from '@quorvel/core/types/issue.ts'

/** Returns the stages to choose from: one more than the highest stage in use, and at least three. */
export function stageOptions(stage: number | null | undefined, maxStage = 0): number[] {
  const top = Math.max(stage ?? 0, maxStage, 2) + 1
  return Array.from({ length: top }, (_, at) => at + 1)
}

/** Returns the highest stage of a parent's sub-issues, or 0 if none of them has a stage. */
export const maxSiblingStage = (children: readonly Pick<Issue, 'stage'>[]): number =>
  children.reduce((highest, { stage }) => Math.max(highest, stage ?? 0), 0)
