import { canDropInto, type DocTreeItem } from '@quorvel/core/docs/doc-tree.ts'
import type { DocTree } from '@quorvel/core/api/endpoints/docs.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { DragArea } from '@quorvel/ui/drag/drag-area.tsx'
import { dragItem, dropZone, type DragMarks } from '@quorvel/ui/drag/marks.ts'
import { FileText, Folder } from 'lucide-react'
import { useRef, type ReactNode } from 'react'
import { useT } from '@quorvel/core/lib/use-t.ts'

const kind = 'doc-row'
/** The drop zone for the top level. No folder can have this id. */
const TOP_ZONE = 'top'

export const docDragMarks = (id: string): DragMarks => dragItem(id, { kind, isTarget: false })

/**
 * Makes an element the drop zone of a folder. It must contain the folder's row and content. Pass null for the top
 * level.
 */
export const docDropMarks = (folderId: string | null): DragMarks => dropZone(folderId ?? TOP_ZONE, { kind })

export const dropZoneClass =
  'rounded-nav-item data-[drop-mark=into]:bg-surface-hover data-[drop-mark=into]:outline-2 data-[drop-mark=into]:-outline-offset-2 data-[drop-mark=into]:outline-brand'

interface DocTreeDragProps {
  tree: DocTree
  onMove: (item: DocTreeItem, destination: string | null) => void
  children: ReactNode
}

/**
 * Drag and drop for the tree of documents. The rows don't move during a drag. Instead, the target folder is
 * highlighted.
 */
export function DocTreeDrag({ tree, onMove, children }: DocTreeDragProps) {
  const { t } = useT('docs')
  const top = useRef<HTMLDivElement>(null)
  const itemOf = (id: string): DocTreeItem | undefined => {
    const doc = tree.docs.find((held) => held.id === id)
    if (doc) return { kind: 'doc', item: doc }
    const folder = tree.folders.find((held) => held.id === id)
    return folder && { kind: 'folder', item: folder }
  }
  /** Returns the item and its new folder, or undefined if it can't be dropped there. */
  const moveTo = (id: string, over: string | null) => {
    const item = itemOf(id)
    // An item dropped on its own row stays where it is.
    if (!item || over === null || over === id) return undefined
    const destination = over === TOP_ZONE ? null : over
    return canDropInto(item, destination, tree.folders) ? { item, destination } : undefined
  }
  const mark = (over: string | null) => {
    const area = top.current
    for (const marked of [area, ...(area?.querySelectorAll('[data-drop-mark]') ?? [])])
      marked?.removeAttribute('data-drop-mark')
    if (over === null || !area) return
    const zone = over === TOP_ZONE ? area : area.querySelector(`[data-drop-zone="${CSS.escape(over)}"]`)
    zone?.setAttribute('data-drop-mark', 'into')
  }
  return (
    <DragArea
      overlay={(id) => {
        const dragged = itemOf(id)
        return (
          <div className="flex h-8 max-w-64 items-center gap-2.5 rounded-nav-item bg-popover px-3 text-body shadow-menu">
            {dragged?.kind === 'folder' ? <Folder size={16} /> : <FileText size={16} />}
            <span className="truncate">{dragged?.item.title || t(($) => $.untitled)}</span>
          </div>
        )
      }}
      dropAnimation={() => null}
      onStart={() => {}}
      onOver={(id, over) => mark(moveTo(id, over) ? over : null)}
      onCancel={() => mark(null)}
      onEnd={(id, over) => {
        mark(null)
        const move = moveTo(id, over)
        if (move) onMove(move.item, move.destination)
      }}
    >
      <div ref={top} {...docDropMarks(null)} className={cn('min-h-full', dropZoneClass)}>
        {children}
      </div>
    </DragArea>
  )
}
