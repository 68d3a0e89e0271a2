import { ApiError } from '@quorvel/core/api/api-error.ts'
import { api } from '@quorvel/core/api/client.ts'
import { queryOptions, type Query } from '@tanstack/react-query'

const minute = 60_000
const RESIGN_STALE_MS = 20 * minute
const PREVIEW_RESIGN_STALE_MS = 5 * minute
export const INLINE_BLOB_GC_MS = 5 * minute

/** An answer that asking again won't change. */
export const isPermanentAttachmentError = (error: unknown): boolean =>
  error instanceof ApiError && error.status >= 400 && error.status < 500 && error.status !== 408 && error.status !== 429

export const retryAttachmentPreview = (failures: number, error: unknown): boolean =>
  failures < 2 && !isPermanentAttachmentError(error)

/** Asks again when the person comes back or the network returns, if it may help. */
export const recoverFailedPreview = ({ state }: Pick<Query, 'state'>): 'always' | false =>
  state.status === 'error' && !isPermanentAttachmentError(state.error) ? 'always' : false

const recovery = {
  refetchOnWindowFocus: (query: Query<any, any, any, any>) => recoverFailedPreview(query),
  refetchOnReconnect: (query: Query<any, any, any, any>) => recoverFailedPreview(query),
}
const previewRules = { retry: retryAttachmentPreview, ...recovery }
const streamRules = { ...previewRules, retryDelay: (failures: number) => 1000 * 2 ** failures }

/** Where the record of a file is read. A link can lead to a file of another workspace. */
export type MetadataSource = 'workspace' | 'markdown-link'

export interface MetadataOptions {
  /** Stricter rules for the viewer, which shows nothing that the person may no longer read. */
  isViewer: boolean
  metadataSource: MetadataSource
  workspaceId: string | undefined
}

const ofWorkspace = (workspaceId: string | undefined) => (workspaceId ? { workspaceId } : {})

export const inlineResignOptions = (id: string, { isViewer, metadataSource, workspaceId }: MetadataOptions) =>
  queryOptions({
    queryKey: ['attachment-inline-resign', id, ...(metadataSource === 'markdown-link' ? [metadataSource] : [])],
    queryFn: () =>
      metadataSource === 'markdown-link'
        ? api.getAttachmentForDownload(id)
        : api.getAttachment(id, ofWorkspace(workspaceId)),
    staleTime: isViewer ? PREVIEW_RESIGN_STALE_MS : RESIGN_STALE_MS,
    gcTime: RESIGN_STALE_MS,
    ...(isViewer && previewRules),
  })

export const inlineBlobOptions = (id: string, isViewer: boolean) =>
  queryOptions({
    queryKey: ['attachment-inline-blob', id],
    queryFn: () => api.getAttachmentBlob(id),
    gcTime: INLINE_BLOB_GC_MS,
    ...(isViewer && previewRules),
  })

export const thumbnailBlobOptions = (id: string) =>
  queryOptions({
    queryKey: ['attachment-thumbnail-blob', id],
    queryFn: ({ signal }) => api.getAttachmentThumbnailBlob(id, signal),
    gcTime: INLINE_BLOB_GC_MS,
    retry: false,
  })

/** Never cached, so that no player starts from an address that is about to expire. */
export const streamResignOptions = (id: string, workspaceId: string | undefined) =>
  queryOptions({
    queryKey: ['attachment-stream-resign', id],
    queryFn: () => api.getAttachment(id, ofWorkspace(workspaceId)),
    gcTime: 0,
    refetchOnMount: 'always' as const,
    ...streamRules,
  })

const asPdf = (bytes: Blob) => new Blob([bytes], { type: 'application/pdf' })

export const previewPdfOptions = (id: string) =>
  queryOptions({
    queryKey: ['attachment-preview-pdf', id],
    queryFn: async ({ signal }) => asPdf(await api.getAttachmentBlob(id, signal)),
    gcTime: 0,
    ...streamRules,
  })

/** A file that no record vouches for. Its server learns nothing of the person's session there. */
export const foreignPdfOptions = (address: string) =>
  queryOptions({
    queryKey: ['attachment-preview-pdf', 'address', address],
    queryFn: async ({ signal }) => {
      const response = await fetch(address, { credentials: 'omit', referrerPolicy: 'no-referrer', signal })
      if (!response.ok) throw new Error(`The server answered ${response.status}`)
      return asPdf(await response.blob())
    },
    gcTime: 0,
    retry: false,
  })

export const attachmentTextOptions = (id: string | undefined, workspaceId: string | undefined) =>
  queryOptions({
    queryKey: ['attachment-content', id ?? ''],
    queryFn: () => api.getAttachmentTextContent(id!, ofWorkspace(workspaceId)),
    enabled: Boolean(id),
    staleTime: 5 * minute,
    gcTime: 30 * minute,
    retry: false,
  })
