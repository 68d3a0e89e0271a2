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

/** Must keep its identity: all rows read it, and a change redraws every one of them. */
export const DocTreeActionsContext = createContext<DocTreeActions | null>(null)

export function useDocTreeActions(): DocTreeActions {
  const actions = use(DocTreeActionsContext)
  if (!actions) throw new Error('Rows of documents need a DocTree around them')
  return actions
}

/** Whether a document is being created. Apart from the actions, because only the buttons that create one read it. */
export const IsCreatingDocContext = createContext(false)
