import type { DocFolder, DocSummary } from '@quorvel/core/api/endpoints/docs.ts'
import type { DocTreeItem } from '@quorvel/core/docs/doc-tree.ts'
import { createContext, use } from 'react'
import type { DocLinkHandlers } from '../../../docs/tree/use-prefetch-doc.ts'

export interface DocTreeActions {
  createDoc: (folderId: string | null) => void
  createFolder: (parentId: string | null) => void
  rename: (item: DocTreeItem) => void
  move: (item: DocTreeItem) => void
  remove: (item: DocTreeItem) => void
  canDelete: (item: DocSummary | DocFolder) => boolean
  prefetch: (docId: string) => DocLinkHandlers
}

/** The value must be stable, because all rows read it and would re-render on a change. */
export const DocTreeActionsContext = createContext<DocTreeActions | null>(null)

export function useDocTreeActions(): DocTreeActions {
  const actions = use(DocTreeActionsContext)
  if (!actions) throw new Error('Rows of documents need a DocTree around them')
  return actions
}

/**
 * Whether a document is being created. Separate from `DocTreeActionsContext`, because only the buttons that create
 * documents need it.
 */
export const IsCreatingDocContext = createContext(false)
