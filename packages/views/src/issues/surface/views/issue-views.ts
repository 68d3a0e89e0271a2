import type { IssueViewMode } from '@quorvel/core/issues/stores/view-state.ts'
import { lazy, type ComponentType, type LazyExoticComponent } from 'react'
import type { SurfaceViewProps } from './surface-view-props.ts'

const view = (load: () => Promise<ComponentType<SurfaceViewProps>>) => lazy(async () => ({ default: await load() }))

const groupedList = () => import('./grouped-list.tsx').then(({ GroupedList }) => GroupedList)

/** How a page can show its issues, one line each. A view loads when it is first shown, and takes of `SurfaceViewProps` what it needs. */
export const issueViews: Record<IssueViewMode, LazyExoticComponent<ComponentType<SurfaceViewProps>>> = {
  // import('../../components/list/list-view.tsx').then(({ ListView }) => ListView)
  list: view(groupedList),
  // import('../../components/board/board-view.tsx').then(({ BoardView }) => BoardView)
  board: view(groupedList),
  // import('../../components/table/table-view.tsx').then(({ TableView }) => TableView)
  table: view(groupedList),
  // import('../../components/gantt/gantt-view.tsx').then(({ GanttView }) => GanttView)
  gantt: view(groupedList),
  // import('../../components/swimlane/swimlane-view.tsx').then(({ SwimLaneView }) => SwimLaneView)
  swimlane: view(groupedList),
}
