import { toggled } from '@quorvel/core/lib/toggled.ts'
import { use } from 'react'
import { useStore } from 'zustand'
import { useRunDisclosureMotion } from './motion/use-run-disclosure-motion.ts'
import { TimelineViewsContext } from '../timeline-views.ts'

/** The view state of a run, shared by its row and the header of its reply. */
export function useInlineCommentRunState(taskId: string) {
  const views = use(TimelineViewsContext)
  const expanded = useStore(views, ({ expandedRunIds }) => expandedRunIds.includes(taskId))
  return {
    expanded,
    setExpanded: (next: boolean) =>
      views.setState(({ expandedRunIds }) =>
        expandedRunIds.includes(taskId) === next ? {} : { expandedRunIds: toggled([...expandedRunIds], taskId) },
      ),
    disclosure: useRunDisclosureMotion(expanded),
  }
}

export type InlineCommentRunState = ReturnType<typeof useInlineCommentRunState>
