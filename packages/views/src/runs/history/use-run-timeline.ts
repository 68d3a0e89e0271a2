import { useCustomPricingStore } from '@quorvel/core/runtimes/custom-pricing-store.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { useMemo } from 'react'
import { buildRunTimeline, type IssueRunTimeline } from './issue-run-timeline.ts'

/** Recalculated when the runs or the person's own model prices change. `readAt` is used as the end of active runs. */
export function useRunTimeline(tasks: readonly AgentTask[], readAt: number): IssueRunTimeline {
  const pricings = useCustomPricingStore((state) => state.pricings)
  // oxlint-disable-next-line react/memo-dependencies, react-hooks/exhaustive-deps -- the costs depend on these prices
  return useMemo(() => buildRunTimeline(tasks, readAt), [tasks, readAt, pricings])
}
