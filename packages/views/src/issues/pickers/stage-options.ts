import type { Issue } from '@quorvel/core/types/issue.ts'

/** One more than the furthest stage in use, and never fewer than three. */
export function stageOptions(stage: number | null | undefined, maxStage = 0): number[] {
  const top = Math.max(stage ?? 0, maxStage, 2) + 1
  return Array.from({ length: top }, (_, at) => at + 1)
}

/** 0 when none of a parent's issues has a stage. */
export const maxSiblingStage = (children: readonly Pick<Issue, 'stage'>[]): number =>
  children.reduce((highest, { stage }) => Math.max(highest, stage ?? 0), 0)
