import { useQueryClient } from '@tanstack/react-query'
import { useCallback } from 'react'
import { api } from '../api/client.ts'
import { createListed } from '../api/create-listed.ts'
import type { Doc, DocSummary, DocTree, DocUpdate, NewDocComment } from '../api/endpoints/docs.ts'
import { endEntry, refresh, writeEntry } from '../cache/entries.ts'
import { ApiError } from '../api/api-error.ts'
import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import { useRefreshingMutation } from '../workspace/use-refreshing-mutation.ts'
import { docKeys } from './doc-data.ts'

/** The cached tree of the current workspace. `update` writes nothing while no tree is cached. */
export function useDocTreeCache() {
  const qc = useQueryClient()
  const wsId = useWorkspaceId()
  const update = useCallback(
    (change: (tree: DocTree) => DocTree) => writeEntry<DocTree>(qc, docKeys.tree(wsId), (tree) => tree && change(tree)),
    [qc, wsId],
  )
  /** Invalidates all documents, then writes the response. In the other order, the refetch could return older data. */
  const receive = useCallback(
    (change: (tree: DocTree) => DocTree) => {
      refresh(qc, docKeys.all(wsId))
      update(change)
    },
    [qc, wsId, update],
  )
  return { qc, wsId, update, receive }
}

const withoutId = <Item extends { id: string }>(items: readonly Item[], id: string) =>
  items.filter((held) => held.id !== id)

const summaryOf = ({ content: _content, ...summary }: Doc): DocSummary => summary

const withDoc = (tree: DocTree, next: DocSummary): DocTree => ({
  ...tree,
  docs: tree.docs.map((held) => (held.id === next.id ? { ...held, ...next } : held)),
})

export function useCreateDoc() {
  const { qc, wsId, receive } = useDocTreeCache()
  return useWorkspaceMutation({
    mutationFn: (doc: { title: string; folderId: string | null }) =>
      createListed('createDoc', [doc], async (here) =>
        (await here.listDocTree()).docs.map((one) => ({ ...one, content: '' })),
      ),
    onSuccess: (doc) => {
      receive((tree) => ({ ...tree, docs: [...withoutId(tree.docs, doc.id), summaryOf(doc)] }))
      writeEntry<Doc>(qc, docKeys.detail(wsId, doc.id), doc)
    },
  })
}

export function useUpdateDoc() {
  const { qc, wsId, receive } = useDocTreeCache()
  return useWorkspaceMutation({
    mutationFn: ({ id, ...update }: DocUpdate & { id: string }) => api.updateDoc(id, update),
    onSuccess: (doc) => {
      receive((tree) => withDoc(tree, summaryOf(doc)))
      writeEntry<Doc>(qc, docKeys.detail(wsId, doc.id), doc)
    },
  })
}

export function useMoveDoc() {
  const { receive } = useDocTreeCache()
  return useWorkspaceMutation({
    mutationFn: ({ id, folderId }: { id: string; folderId: string | null }) => api.moveDoc(id, folderId),
    onSuccess: (doc) => receive((tree) => withDoc(tree, doc)),
  })
}

export function useDeleteDoc() {
  const { qc, wsId, receive } = useDocTreeCache()
  return useWorkspaceMutation({
    mutationFn: (id: string) => api.deleteDoc(id),
    onSuccess: (_answer, id) => {
      // Must run before `receive` invalidates all documents, because that would request the deleted one again.
      endEntry(qc, docKeys.detail(wsId, id), new ApiError('Deleted', 404, 'Not Found', null))
      receive((tree) => ({ ...tree, docs: withoutId(tree.docs, id) }))
    },
  })
}

export function useCreateDocFolder() {
  const { receive } = useDocTreeCache()
  return useWorkspaceMutation({
    mutationFn: (folder: { title: string; parentId: string | null }) => api.createDocFolder(folder),
    onSuccess: (folder) => receive((tree) => ({ ...tree, folders: [...withoutId(tree.folders, folder.id), folder] })),
  })
}

const replaceFolder =
  (next: DocTree['folders'][number]) =>
  (tree: DocTree): DocTree => ({ ...tree, folders: tree.folders.map((held) => (held.id === next.id ? next : held)) })

export function useRenameDocFolder() {
  const { receive } = useDocTreeCache()
  return useWorkspaceMutation({
    mutationFn: ({ id, title }: { id: string; title: string }) => api.renameDocFolder(id, title),
    onSuccess: (folder) => receive(replaceFolder(folder)),
  })
}

export function useMoveDocFolder() {
  const { receive } = useDocTreeCache()
  return useWorkspaceMutation({
    mutationFn: ({ id, parentId }: { id: string; parentId: string | null }) => api.moveDocFolder(id, parentId),
    onSuccess: (folder) => receive(replaceFolder(folder)),
  })
}

export function useDeleteDocFolder() {
  const { receive } = useDocTreeCache()
  return useWorkspaceMutation({
    mutationFn: (id: string) => api.deleteDocFolder(id),
    onSuccess: (_answer, id) => receive((tree) => ({ ...tree, folders: withoutId(tree.folders, id) })),
  })
}

export function useDocCommentsInvalidate(docId: string): () => void {
  const qc = useQueryClient()
  const wsId = useWorkspaceId()
  return useCallback(() => refresh(qc, docKeys.comments(wsId, docId)), [qc, wsId, docId])
}

export function useCreateDocComment(docId: string) {
  const ws = useWorkspaceId()
  return useRefreshingMutation(
    (comment: NewDocComment) =>
      createListed('createDocComment', [docId, comment], (here) => here.listDocComments(docId)),
    [docKeys.comments(ws, docId), docKeys.tasks(ws, docId)],
    docId,
  )
}

export const useSetDocCommentResolved = (docId: string) =>
  useRefreshingMutation(
    ({ commentId, resolved }: { commentId: string; resolved: boolean }) =>
      resolved ? api.resolveDocComment(commentId) : api.unresolveDocComment(commentId),
    [docKeys.comments(useWorkspaceId(), docId)],
    docId,
  )

export const useDeleteDocComment = (docId: string) =>
  useRefreshingMutation(
    (commentId: string) => api.deleteDocComment(commentId),
    [docKeys.comments(useWorkspaceId(), docId)],
    docId,
  )

export const useCancelDocTaskRun = (docId: string) =>
  useRefreshingMutation((taskId: string) => api.cancelTaskById(taskId), [docKeys.tasks(useWorkspaceId(), docId)], docId)
