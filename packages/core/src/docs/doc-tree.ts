import { groupRows } from '../lib/group-rows.ts'
import type { DocFolder, DocSummary, DocTree } from '../api/endpoints/docs.ts'

export type DocTreeItem = { kind: 'doc'; item: DocSummary } | { kind: 'folder'; item: DocFolder }

export interface DocBranch {
  folders: readonly DocFolder[]
  docs: readonly DocSummary[]
}

const emptyBranch: DocBranch = { folders: [], docs: [] }

/**
 * Groups a tree by parent in one pass. Returns the direct children of a folder, or of the top level for null, in the
 * server's order.
 */
export function branchesOf({ docs, folders }: DocTree): (parentId: string | null) => DocBranch {
  const branches = new Map<string | null, { folders: DocFolder[]; docs: DocSummary[] }>()
  const branchAt = (parentId: string | null) => {
    const held = branches.get(parentId) ?? { folders: [], docs: [] }
    branches.set(parentId, held)
    return held
  }
  for (const folder of folders) branchAt(folder.parentId || null).folders.push(folder)
  for (const doc of docs) branchAt(doc.folderId || null).docs.push(doc)
  return (parentId) => branches.get(parentId) ?? emptyBranch
}

/** Returns a folder and all folders that contain it, starting at the top level. */
export function folderAncestry(folders: readonly DocFolder[], folderId: string | null | undefined): DocFolder[] {
  const found: DocFolder[] = []
  for (let id = folderId; id; id = found[0]?.parentId) {
    const folder = folders.find((held) => held.id === id)
    if (!folder || found.includes(folder)) break
    found.unshift(folder)
  }
  return found
}

/** Whether a folder can be moved to the destination. It can't be moved into itself or into a folder below it. */
export const canMoveFolder = (folders: readonly DocFolder[], folderId: string, destination: string | null): boolean =>
  !folderAncestry(folders, destination).some(({ id }) => id === folderId)

export const parentOf = ({ kind, item }: DocTreeItem): string | null =>
  (kind === 'doc' ? item.folderId : item.parentId) || null

/** Whether dropping the item on the destination is allowed and would move it. */
export const canDropInto = (dragged: DocTreeItem, destination: string | null, folders: readonly DocFolder[]): boolean =>
  parentOf(dragged) !== destination && (dragged.kind === 'doc' || canMoveFolder(folders, dragged.item.id, destination))

const byTitle = new Intl.Collator(undefined, { sensitivity: 'base', numeric: true })

/** All folders as an indented list. A folder whose parent is missing counts as top level. */
export function flattenFolders(folders: readonly DocFolder[]): { folder: DocFolder; depth: number }[] {
  const known = new Set(folders.map(({ id }) => id))
  const children = groupRows(folders, ({ parentId }) => (parentId && known.has(parentId) ? parentId : null))
  const listed: { folder: DocFolder; depth: number }[] = []
  const seen = new Set<string>()
  const visit = (parentId: string | null, depth: number) => {
    const sorted = (children.get(parentId) ?? []).toSorted((one, other) => byTitle.compare(one.title, other.title))
    for (const folder of sorted) {
      if (seen.has(folder.id)) continue
      seen.add(folder.id)
      listed.push({ folder, depth })
      visit(folder.id, depth + 1)
    }
  }
  visit(null, 0)
  return listed
}
