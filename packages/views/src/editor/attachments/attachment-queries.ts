import { ApiError } from '@quorvel/core/api/api-error.ts'
import { api } from '@quorvel/core/api/client.ts'
import { queryOptions, type Query } from '@tanstack/react-query'

const minute = 60_000
const RESIGN_STALE_MS = 20 * minute
const PREVIEW_RESIGN_STALE_MS = 5 * minute
export const INLINE_BLOB_GC_MS = 5 * minute

/** Whether a retry can't change the result. */
export const isPermanentAttachmentError = (error: unknown): boolean =>
  error instanceof ApiError && error.status >= 400 && error.status < 500 && error.status !== 408 && error.status !== 429

export const retryAttachmentPreview = (failures: number, error: unknown): boolean =>
  failures < 2 && !isPermanentAttachmentError(error)

/** Refetches a failed preview on window focus and reconnect, unless the error is permanent. */
export const recoverFailedPreview = ({ state }: Pick<Query, 'state'>): 'always' | false =>
  state.status === 'error' && !isPermanentAttachmentError(state.error) ? 'always' : false

const recovery = {
  refetchOnWindowFocus: (query: Query<any, any, any, any>) => recoverFailedPreview(query),
  refetchOnReconnect: (query: Query<any, any, any, any>) => recoverFailedPreview(query),
}
const previewRules = { retry: retryAttachmentPreview, ...recovery }
const streamRules = { ...previewRules, retryDelay: (failures: number) => 1000 * 2 ** failures }

/**
 * How to request a file's record. "markdown-link" is for links in a text, which can refer to a file in another
 * workspace.
 */
export type MetadataSource = 'workspace' | 'markdown-link'

export interface MetadataOptions {
  /**
   * True for the attachment viewer. Stricter rules then apply, because it must not show a file to which the user has
   * lost access.
   */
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

/**
 * Requests a new signed URL for an audio or video file. It is never cached, so that a player doesn't start with a URL
 * that is about to expire.
 */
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

/** Fetches a file without a record, from any server. The request must not include the user's session. */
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
