import { hashKey, type QueryClient } from '@tanstack/react-query'
import { DocSummarySchema, type Doc, type DocTree } from '../api/endpoints/docs.ts'
import { refresh, writeEntry } from '../cache/entries.ts'
import { contentRevisionOf, docKeys } from '../docs/doc-data.ts'
import { isLiveDoc } from '../docs/live-docs.ts'
import type { Handler, RealtimeFamily } from './family.ts'

/**
 * Handles changes of a document. While it is edited, this event is sent to the whole workspace every few seconds. Title
 * and dates are therefore updated from the event, and the text is refetched only if it isn't edited live in this
 * window.
 */
export function applyDocUpdated(
  cache: QueryClient,
  ws: string,
  { doc, version }: { doc?: unknown; version?: unknown },
): void {
  const { data: summary } = DocSummarySchema.safeParse(doc)
  if (!summary) {
    refresh(cache, docKeys.all(ws))
    return
  }
  const { id, revision } = summary

  const tree = cache.getQueryData<DocTree>(docKeys.tree(ws))
  const inTree = tree?.docs.find((held) => held.id === id)
  if (tree && !inTree) refresh(cache, docKeys.tree(ws))
  else if (tree && inTree && revision >= inTree.revision)
    writeEntry<DocTree>(cache, docKeys.tree(ws), {
      ...tree,
      docs: tree.docs.map((held) => (held.id === id ? summary : held)),
    })

  const detail = cache.getQueryData<Doc>(docKeys.detail(ws, id))
  if (detail && revision >= detail.revision) {
    const isNewer = revision > detail.revision
    if (!isNewer || isLiveDoc(id))
      writeEntry<Doc>(cache, docKeys.detail(ws, id), {
        ...detail,
        ...summary,
        contentRevision: contentRevisionOf(detail),
      })
    if (isNewer && isLiveDoc(id))
      // Only marked as stale, because the open editor has newer text than the server.
      cache
        .getQueryCache()
        .get(hashKey(docKeys.detail(ws, id)))
        ?.invalidate()
    else if (isNewer) refresh(cache, docKeys.detail(ws, id))
  }

  if (typeof version !== 'number') return
  refresh(cache, docKeys.versions(ws, id))
  refresh(cache, docKeys.version(ws, id, version))
}

export const docEvents: RealtimeFamily = {
  inWorkspace: (ws) => [docKeys.all(ws)],

  attach({ cache }) {
    const onTree: Handler = (_event, { ws }) => {
      if (ws) refresh(cache, docKeys.tree(ws))
    }
    return {
      inBurst: {
        'doc:updated': (event: { doc?: unknown; version?: unknown }, { ws }) => {
          if (ws) applyDocUpdated(cache, ws, event)
        },
        'doc:created': onTree,
        'doc:deleted': ({ doc_id }: { doc_id?: string }, { ws }) => {
          if (!ws) return
          refresh(cache, docKeys.tree(ws))
          // An open page of the document then shows that it was deleted.
          if (doc_id) refresh(cache, docKeys.detail(ws, doc_id))
        },
        'doc:moved': onTree,
        'doc_folder:changed': onTree,
        'doc_comment:changed': ({ doc_id }: { doc_id?: string }, { ws }) => {
          if (ws && doc_id) refresh(cache, docKeys.comments(ws, doc_id))
        },
      },
    }
  },
}
