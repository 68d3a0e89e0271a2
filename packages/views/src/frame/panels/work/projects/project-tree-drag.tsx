import type { SidebarProjectRow } from '@quorvel/core/issues/surface/sidebar/project-rows.ts'
import { DragArea } from '@quorvel/ui/drag/drag-area.tsx'
import { dragItem, dropZone, type DragMarks } from '@quorvel/ui/drag/marks.ts'
import { useRef, type ReactNode } from 'react'
import { folderDropId, planProjectTreeDrop, type ProjectTreeDrop } from './project-tree.ts'

const kind = 'project-row'

/** Makes a row draggable, and a drop target for other rows. */
export const treeDragMarks = (id: string): DragMarks => ({
  ...dragItem(id, { kind, isTarget: false }),
  ...dropZone(id, { kind }),
})

/**
 * Covers the middle of a folder's row. A project that is dropped here moves into the folder, while the row's edges
 * place it before or after the folder.
 */
export const FolderDropTarget = ({ folderId }: { folderId: string }) => (
  <span aria-hidden {...dropZone(folderDropId(folderId), { kind })} className="absolute inset-x-0 inset-y-1.5" />
)

interface ProjectTreeDragProps {
  rows: readonly SidebarProjectRow[]
  canFile: boolean
  onDrop: (drop: ProjectTreeDrop) => void
  /** Renders the content that follows the pointer. */
  overlay: (id: string) => ReactNode
  children: ReactNode
}

/**
 * Drag and drop for the tree of projects. The rows don't move during a drag. Instead, the target row shows where the
 * item would go.
 */
export function ProjectTreeDrag({ rows, canFile, onDrop, overlay, children }: ProjectTreeDragProps) {
  const tree = useRef<HTMLDivElement>(null)
  const plan = (id: string, over: string | null) => planProjectTreeDrop(rows, canFile, id, over)
  const mark = (over: string | null, drop: ProjectTreeDrop | null) => {
    tree.current?.querySelector('[data-drop-mark]')?.removeAttribute('data-drop-mark')
    if (!over || !drop) return
    const target = tree.current?.querySelector(`[data-drop-zone="${CSS.escape(over)}"]`)
    target?.closest('[data-drag-item]')?.setAttribute('data-drop-mark', drop.mark)
  }
  return (
    <DragArea
      overlay={(id) => (
        <div className="flex h-8 items-center gap-2.5 rounded-nav-item bg-popover px-3 text-body shadow-menu">
          {overlay(id)}
        </div>
      )}
      dropAnimation={() => null}
      onStart={() => {}}
      onOver={(id, over) => mark(over, plan(id, over))}
      onCancel={() => mark(null, null)}
      onEnd={(id, over) => {
        mark(null, null)
        const drop = plan(id, over)
        if (drop) onDrop(drop)
      }}
    >
      <div ref={tree} className="contents">
        {children}
      </div>
    </DragArea>
  )
}
