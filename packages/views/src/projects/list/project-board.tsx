/*
 * Lays out project cards in columns and turns a drag from one column to another into a single
 * `onMove` call. `ProjectBoard` remembers the dragged project and its home column from the start
 * of the drag until it ends or is cancelled, and the columns learn from that whether they can take
 * the card. The board doesn't move cards itself: a card changes its column when the caller passes
 * new `columns`. `ProjectBoardLoading` draws placeholders in the same column width.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { DragArea } from '@quorvel/ui/drag/drag-area.tsx'
import { useIsDragOver } from '@quorvel/ui/drag/drop-target.ts'
import { dropZone } from '@quorvel/ui/drag/marks.ts'
import { useState, type ReactNode } from 'react'
import { useRestoredScrollRef } from '../../platform/scroll-restoration.tsx'
import type { ProjectPatch } from '../fields/project-badges.tsx'
import { ProjectBoardCard, ProjectBoardCardContent } from './project-board-card.tsx'

export interface ProjectBoardColumn {
  /**
   * Serves as the React key, as the id of the drop zone and as the argument of `onMove`, so it
   * must be unique within the board.
   */
  key: string
  label: string
  icon: ReactNode
  projects: Project[]
}

interface ProjectBoardProps {
  columns: readonly ProjectBoardColumn[]
  pinnedIds: ReadonlySet<string>
  /**
   * Called for each card whenever the board renders, so it should be cheap.
   */
  mayDelete: (project: Project) => boolean
  /** True for guests, who can't change projects. */
  isReadOnly: boolean
  /** Called when a card was dropped in another column. */
  onMove: (project: Project, columnKey: string) => void
  onUpdate: (project: Project, patch: ProjectPatch) => void
}

/**
 * The copy under the pointer is read-only, but its `onUpdate` is required, so it gets a function
 * that does nothing.
 */
const ignoreUpdate = () => {}

/** A board of project cards. Within a column, the cards keep the order of `projects`. */
export function ProjectBoard({ columns, pinnedIds, mayDelete, isReadOnly, onMove, onUpdate }: ProjectBoardProps) {
  // Null while nothing is dragged. The home column is stored at the start, so a drop is compared
  // with the column the card was taken from, even if `columns` changes during the drag.
  const [dragged, setDragged] = useState<{ project: Project; columnKey: string } | null>(null)
  // Looks up a card by its id, together with the first column that holds it. An id that is in no
  // column gives null; `dragged` then stays null and the drop has no effect.
  const find = (id: string) => {
    const column = columns.find(({ projects }) => projects.some((project) => project.id === id))
    const project = column?.projects.find((one) => one.id === id)
    return column && project ? { project, columnKey: column.key } : null
  }
  // Ends the drag in any case, but calls `onMove` just for another column that still exists. A
  // card from `planned` that is dropped on `planned`, or with `over` null, only clears the state;
  // dropped on `paused` it gives `onMove(project, 'paused')`.
  const drop = (over: string | null) => {
    // The check below still sees the dragged card, because the setter doesn't change the variable
    // in the running function.
    setDragged(null)
    if (dragged && over !== null && over !== dragged.columnKey && columns.some(({ key }) => key === over))
      onMove(dragged.project, over)
  }
  // Draws the copy from the current `columns`, so nothing is drawn if the project has left them.
  // The width matches a card in its column: `w-70` less the padding `p-1.5` on both sides is 70 -
  // 2 × 1.5 = 67. Change these together.
  const overlay = (id: string) => {
    const project = find(id)?.project
    return (
      project && (
        <div className="w-67 rotate-1 rounded-board-card shadow-floating motion-reduce:rotate-0">
          <ProjectBoardCardContent project={project} isReadOnly onUpdate={ignoreUpdate} />
        </div>
      )
    )
  }
  return (
    <DragArea
      overlay={overlay}
      dropAnimation={() => null}
      onStart={(id) => setDragged(find(id))}
      onOver={() => {}}
      onEnd={(_id, over) => drop(over)}
      onCancel={() => setDragged(null)}
    >
      <div
        ref={useRestoredScrollRef('project-board')}
        data-tab-scroll-root="project-board"
        className="flex min-h-0 flex-1 gap-2 overflow-x-auto overflow-y-hidden overscroll-x-contain p-2 pb-0"
      >
        {columns.map((column) => (
          <ProjectBoardColumnView
            key={column.key}
            column={column}
            takesCard={dragged !== null && dragged.columnKey !== column.key}
          >
            {column.projects.map((project) => (
              <ProjectBoardCard
                key={project.id}
                project={project}
                pinned={pinnedIds.has(project.id)}
                canDelete={mayDelete(project)}
                isReadOnly={isReadOnly}
                onUpdate={onUpdate}
              />
            ))}
          </ProjectBoardColumnView>
        ))}
      </div>
    </DragArea>
  )
}

interface ProjectBoardColumnViewProps {
  column: ProjectBoardColumn
  /** Whether a card of another column is being dragged, so that it can be dropped here. */
  takesCard: boolean
  /**
   * Shown if the column has projects; otherwise a text for the empty column takes their place.
   */
  children: ReactNode
}

function ProjectBoardColumnView({ column, takesCard, children }: ProjectBoardColumnViewProps) {
  const { t } = useT('projects')
  // Without `takesCard` the card's own column would light up too, although a drop there changes
  // nothing. The hook stands first because `&&` would skip it in some renders if it came second,
  // and hooks must run in every render.
  const isOver = useIsDragOver(column.key) && takesCard
  const count = column.projects.length
  return (
    <section
      aria-label={column.label}
      data-qv="board-column"
      className="flex w-70 flex-none flex-col rounded-board-column bg-surface-sunken"
    >
      <header className="flex h-10 flex-none items-center gap-2 px-4 text-label">
        {column.icon}
        <h2 className="truncate">{column.label}</h2>
        <span className="text-caption font-normal text-faint-foreground tabular-nums">{count}</span>
      </header>
      <div
        {...dropZone(column.key)}
        className={cn(
          'flex min-h-50 flex-1 flex-col gap-1.5 overflow-y-auto overscroll-y-contain rounded-b-board-column p-1.5 pt-0 transition-colors',
          isOver && 'bg-accent',
        )}
      >
        {count === 0 ? (
          <p className="py-9 text-center text-caption text-muted-foreground">{t(($) => $.page.board_column_empty)}</p>
        ) : (
          children
        )}
      </div>
    </section>
  )
}

/**
 * Shows four columns of three cards, whatever the real board will hold. The index can be the key,
 * because these placeholders never change their order.
 */
export const ProjectBoardLoading = () => (
  <div aria-busy className="flex min-h-0 flex-1 gap-2 overflow-hidden p-2 pb-0">
    {Array.from({ length: 4 }, (_, column) => (
      <div key={column} className="flex w-70 flex-none flex-col gap-1.5 rounded-board-column bg-surface-sunken p-1.5">
        <Skeleton className="m-2.5 h-3 w-24" />
        {Array.from({ length: 3 }, (_card, card) => (
          <Skeleton key={card} className="h-21 rounded-board-card" />
        ))}
      </div>
    ))}
  </div>
)
