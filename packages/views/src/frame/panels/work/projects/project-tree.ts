import type { SidebarProjectRow } from '@quorvel/core/issues/surface/sidebar/project-rows.ts'

/** The container of all rows outside folders. No folder can have this id. */
export const TOP_CONTAINER = 'top'
const FOLDER_DROP_PREFIX = 'into-folder:'

/**
 * Returns the id of the drop target in the middle of a folder's row. Projects that are dropped there move into the
 * folder.
 */
export const folderDropId = (folderId: string): string => FOLDER_DROP_PREFIX + folderId
/** Returns the key under which the sidebar's store remembers that a folder is expanded. */
export const folderExpandKey = (folderId: string): string => `folder:${folderId}`

export interface RowPlacement {
  kind: SidebarProjectRow['kind']
  /** The folder that the row is in, or `TOP_CONTAINER`. */
  container: string
}

export function projectRowPlacement(rows: readonly SidebarProjectRow[]): ReadonlyMap<string, RowPlacement> {
  const placement = new Map<string, RowPlacement>()
  for (const row of rows) {
    placement.set(row.id, { kind: row.kind, container: TOP_CONTAINER })
    if (row.kind === 'folder')
      for (const { id } of row.projects) placement.set(id, { kind: 'project', container: row.id })
  }
  return placement
}

export interface ProjectTreeDrop {
  /** The project to move into a folder. A `folderId` of null moves it out of its folder. */
  file?: { projectId: string; folderId: string | null }
  /** All rows in their new order: each folder is followed by its projects. */
  order?: string[]
  /** Where to show the drop indicator, relative to the target row. */
  mark: 'before' | 'after' | 'into'
}

/**
 * Returns what a drop changes, or null if it changes nothing. `over` is the id of a row or of a folder's drop target.
 */
export function planProjectTreeDrop(
  rows: readonly SidebarProjectRow[],
  canFile: boolean,
  dragged: string,
  over: string | null,
): ProjectTreeDrop | null {
  const placement = projectRowPlacement(rows)
  const from = placement.get(dragged)
  if (!from || over === null) return null
  const files = canFile && from.kind === 'project'

  const isFolderDrop = over.startsWith(FOLDER_DROP_PREFIX)
  const target = isFolderDrop ? over.slice(FOLDER_DROP_PREFIX.length) : over
  if (isFolderDrop && files)
    return from.container === target ? null : { file: { projectId: dragged, folderId: target }, mark: 'into' }

  const to = placement.get(target)
  if (!to || target === dragged) return null
  const flat = [...placement.keys()]
  if (from.container === to.container) {
    const siblings = flat.filter((id) => placement.get(id)?.container === to.container)
    const [start, end] = [siblings.indexOf(dragged), siblings.indexOf(target)]
    const moved = siblings.toSpliced(start, 1).toSpliced(end, 0, dragged)
    return { order: withSiblings(placement, to.container, moved), mark: end > start ? 'after' : 'before' }
  }
  if (!files) return null
  const others = flat.filter((id) => id !== dragged)
  return {
    file: { projectId: dragged, folderId: to.container === TOP_CONTAINER ? null : to.container },
    order: others.toSpliced(others.indexOf(target), 0, dragged),
    mark: 'before',
  }
}

/** Returns the order of all rows, with the rows of one container in a new order. */
function withSiblings(
  placement: ReadonlyMap<string, RowPlacement>,
  container: string,
  siblings: readonly string[],
): string[] {
  const idsIn = (wanted: string) =>
    wanted === container ? siblings : [...placement.keys()].filter((id) => placement.get(id)?.container === wanted)
  return idsIn(TOP_CONTAINER).flatMap((id) => (placement.get(id)?.kind === 'folder' ? [id, ...idsIn(id)] : [id]))
}
