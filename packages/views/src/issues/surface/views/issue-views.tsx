import type { IssueViewMode } from '@quorvel/core/issues/stores/view-state.ts'
import { lazyComponent, type LazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { memo, type ComponentType } from 'react'
import { IssueSurfaceSkeleton } from '../states/issue-surface-skeleton.tsx'
import type { SurfaceViewProps } from './surface-view-props.ts'

function view(mode: IssueViewMode, read: () => Promise<ComponentType<SurfaceViewProps>>) {
  const load = async () => ({ default: memo(await read()) })
  return lazyComponent<SurfaceViewProps>(load, () => <IssueSurfaceSkeleton mode={mode} />)
}

/** The component for each view mode. Pages offer a mode as soon as it is listed here. */
export const issueViews: Partial<Record<IssueViewMode, LazyComponent<SurfaceViewProps>>> = {
  board: view('board', async () => (await import('../../board/board-view.tsx')).BoardView),
  gantt: view('gantt', async () => (await import('../../gantt/gantt-view.tsx')).GanttView),
  list: view('list', async () => (await import('../../list/list-view.tsx')).ListView),
  swimlane: view('swimlane', async () => (await import('../../swimlane/swimlane-view.tsx')).SwimLaneView),
  table: view('table', async () => (await import('../../table/table-view.tsx')).TableView),
}

export const isOffered = (mode: IssueViewMode): boolean => issueViews[mode] !== undefined
