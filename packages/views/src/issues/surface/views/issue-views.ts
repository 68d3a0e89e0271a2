import type { IssueViewMode } from '@quorvel/core/issues/stores/view-state.ts'
import { lazy, memo, type ComponentType } from 'react'
import type { SurfaceViewProps } from './surface-view-props.ts'

type View = ComponentType<SurfaceViewProps>

/** `load` can be called early, so that the view is there when it is first shown. */
function view(read: () => Promise<View>) {
  let reading: Promise<{ default: View }> | undefined
  // After a failure the next visit tries again.
  const load = () =>
    (reading ??= read().then(
      (component) => ({ default: component }),
      (error: unknown) => {
        reading = undefined
        throw error
      },
    ))
  return { View: memo(lazy(load)), load }
}

/**
 * How a page can show its issues, one line each. A view takes of `SurfaceViewProps` what it needs, and pages offer it as soon as it stands
 * here.
 */
export const issueViews: Partial<Record<IssueViewMode, ReturnType<typeof view>>> = {
  board: view(() => import('../../components/board/board-view.tsx').then(({ BoardView }) => BoardView)),
  gantt: view(() => import('../../components/gantt/gantt-view.tsx').then(({ GanttView }) => GanttView)),
  list: view(() => import('../../components/list/list-view.tsx').then(({ ListView }) => ListView)),
  swimlane: view(() => import('../../components/swimlane/swimlane-view.tsx').then(({ SwimLaneView }) => SwimLaneView)),
  table: view(() => import('../../components/table/table-view.tsx').then(({ TableView }) => TableView)),
}

export const isOffered = (mode: IssueViewMode): boolean => issueViews[mode] !== undefined
