import { createContext } from 'react'
import { createStore } from 'zustand'

interface ActivityGroupView {
  /** Whether the group is expanded. Undefined until the reader expands or collapses it. */
  isExpanded?: boolean
  showsOlder?: boolean
}

interface TimelineViews {
  /** Runs whose steps the reader has opened. */
  expandedRunIds: readonly string[]
  /** The run whose transcript is open. */
  log?: { taskId: string; fromKeyboard: boolean } | undefined
  /** The state of each group of activities, by the id of its first entry. */
  activityGroups: Readonly<Record<string, ActivityGroupView>>
}

/** What the reader has expanded. Kept outside the rows, because they unmount when they are scrolled away. */
export const createTimelineViews = () =>
  createStore<TimelineViews>()(() => ({ expandedRunIds: [], activityGroups: {} }))

export const TimelineViewsContext = createContext(createTimelineViews())
