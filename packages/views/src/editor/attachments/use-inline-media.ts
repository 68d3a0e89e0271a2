import { api } from '@quorvel/core/api/client.ts'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { useQuery } from '@tanstack/react-query'
import {
  inlineBlobOptions,
  inlineResignOptions,
  thumbnailBlobOptions,
  type MetadataSource,
} from './attachment-queries.ts'
import { attachmentIdFromDownloadURL, isSignedAddress, resolveLegacyLocalMediaURL } from './media-addresses.ts'
import { useObjectURL } from './use-object-url.ts'

export interface MediaURLState {
  /** Empty until the URL is known. */
  url: string
  pending: boolean
  failed: boolean
}

interface InlineMediaOptions {
  enabled?: boolean
  /**
   * Returns no URL until the file's record has been fetched again. The viewer sets this, because a cached record can contain an expired
   * URL.
   */
  refreshOnMount?: boolean
  metadataSource?: MetadataSource
  /** The file's workspace, if it can differ from the current one. */
  workspaceId?: string | undefined
  /** A record that was just fetched, to avoid another request. */
  currentMetadata?: FileAttachment | undefined
}

const isCrossOriginWebURL = (address: string) =>
  /^https?:/i.test(address) && URL.canParse(address) && new URL(address).origin !== window.location.origin

const settled = (url: string): MediaURLState => ({ url, pending: false, failed: false })
const pendingMedia: MediaURLState = { url: '', pending: true, failed: false }
const failedMedia: MediaURLState = { url: '', pending: false, failed: true }

/**
 * Returns a URL from which the page can load an image or file. HTML elements can't send the session's token, so
 * this is either a signed URL or an object URL for data that was fetched with the token.
 */
export function useResignedInlineMedia(
  attachmentId: string | undefined,
  rawPickedUrl: string,
  blobFallback: boolean,
  {
    enabled = true,
    refreshOnMount: isViewer = false,
    metadataSource = 'workspace',
    workspaceId,
    currentMetadata,
  }: InlineMediaOptions = {},
): MediaURLState {
  const pickedUrl = resolveLegacyLocalMediaURL(rawPickedUrl)
  const idFromPickedUrl = attachmentIdFromDownloadURL(pickedUrl)
  const id = attachmentId || idFromPickedUrl || ''
  const isOutOfReach = idFromPickedUrl !== undefined && (api.getBaseUrl() !== '' || isCrossOriginWebURL(pickedUrl))
  const needsResign = enabled && id !== '' && pickedUrl !== '' && (isViewer || isOutOfReach)

  const metadata = useQuery({
    ...inlineResignOptions(id, { isViewer, metadataSource, workspaceId }),
    enabled: needsResign && !currentMetadata,
  })
  const fresh = currentMetadata ?? metadata.data
  const freshFailed = !currentMetadata && metadata.isError
  const metadataPending = !currentMetadata && metadata.fetchStatus !== 'idle'
  const isInvalid = isViewer && fresh !== undefined && fresh.id !== id
  const signedUrl = isSignedAddress(fresh?.download_url) ? fresh.download_url : ''
  const isAuthenticated = fresh !== undefined && !(isViewer && (metadataPending || freshFailed || isInvalid))

  const bytes = useQuery({
    ...inlineBlobOptions(id, isViewer),
    enabled: needsResign && blobFallback && isAuthenticated && signedUrl === '',
  })
  const blobUrl = useObjectURL(id, bytes.data, isAuthenticated)

  if (!needsResign) return settled(pickedUrl)
  if (isViewer && metadataPending) return pendingMedia
  if (isViewer && (freshFailed || isInvalid || (signedUrl === '' && bytes.isError))) return failedMedia
  if (signedUrl || blobUrl) return settled(signedUrl || blobUrl)
  return {
    url: isViewer ? '' : pickedUrl,
    pending: !freshFailed && (fresh === undefined || (blobFallback && !bytes.isError)),
    failed: freshFailed || bytes.isError,
  }
}

/** Returns a URL from which the page can load an image's thumbnail. */
export function useAttachmentThumbnailURL(
  attachmentId: string | undefined,
  thumbnailPath: string,
  enabled = true,
): MediaURLState {
  const id = attachmentId ?? ''
  const isNative = /^\/(?!\/)/.test(thumbnailPath) && api.getBaseUrl() === ''
  const { data, isError } = useQuery({ ...thumbnailBlobOptions(id), enabled: enabled && !isNative && id !== '' })
  const url = useObjectURL(`thumbnail:${id}`, data, data !== undefined && enabled && !isNative)
  if (!enabled) return settled('')
  if (isNative) return settled(thumbnailPath)
  return isError ? failedMedia : { url, pending: url === '', failed: false }
}
