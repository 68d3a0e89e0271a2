import { normalizeContentType } from '@quorvel/core/attachments/preview-kind.ts'
import { useQuery } from '@tanstack/react-query'
import {
  foreignPdfOptions,
  isPermanentAttachmentError,
  previewPdfOptions,
  streamResignOptions,
} from './attachment-queries.ts'
import { attachmentDownloadPath } from './attachment-url.ts'
import {
  absolutizeAPIPath,
  attachmentIdFromDownloadURL,
  capabilityExpiresAt,
  isSameOriginHTTPURL,
  isSignedAddress,
  resolveLegacyLocalMediaURL,
} from './media-addresses.ts'
import type { MediaURLState } from './use-inline-media.ts'
import { usePDFObjectURL } from './use-object-url.ts'

export interface StreamedMediaState extends MediaURLState {
  /** Resolves with true if the URL had expired and was replaced. */
  refreshIfExpired: () => Promise<boolean>
}

/** A URL that is valid for less than this counts as expired. */
const EXPIRY_MARGIN_MS = 5000
const hasExpired = (expiresAt: number) => expiresAt - Date.now() <= EXPIRY_MARGIN_MS

/** Reads the record of a file, whose URL can be newer than the one in the text. */
function useStreamedFile(
  attachmentId: string | undefined,
  rawPickedUrl: string,
  enabled: boolean,
  workspaceId?: string,
) {
  const pickedUrl = resolveLegacyLocalMediaURL(rawPickedUrl)
  const id = attachmentId || attachmentIdFromDownloadURL(pickedUrl) || ''
  const isActive = enabled && id !== '' && pickedUrl !== ''
  const metadata = useQuery({ ...streamResignOptions(id, workspaceId), enabled: isActive })
  const downloadUrl = metadata.data?.download_url ?? ''
  const expiresAt = capabilityExpiresAt(downloadUrl)
  const isPermanentFailure = metadata.isError && isPermanentAttachmentError(metadata.error)
  const refreshIfExpired = async () => {
    if (!isActive || isPermanentFailure || expiresAt === undefined || !hasExpired(expiresAt)) return false
    const { isSuccess, data } = await metadata.refetch()
    return isSuccess && Boolean(data.download_url) && data.download_url !== downloadUrl
  }
  return { pickedUrl, id, isActive, metadata, downloadUrl, expiresAt, isPermanentFailure, refreshIfExpired }
}

type StreamedFile = ReturnType<typeof useStreamedFile>

const ready = (url: string): MediaURLState => ({ url, pending: false, failed: false })
const signedOrPicked = ({ downloadUrl, pickedUrl }: StreamedFile) =>
  ready(isSignedAddress(downloadUrl) ? downloadUrl : pickedUrl)

/** Returns the URL of an audio or video file. */
function streamURL(file: StreamedFile): MediaURLState {
  const { pickedUrl, isActive, metadata, downloadUrl, expiresAt } = file
  if (!isActive) return ready(pickedUrl)
  if (expiresAt !== undefined) return ready(absolutizeAPIPath(downloadUrl))
  return metadata.data ? signedOrPicked(file) : { ...ready(pickedUrl), pending: !metadata.isError }
}

/**
 * Returns the URL of a PDF. A frame would run an HTML response, so it only loads files that the server knows to be PDFs.
 * All others are fetched and then shown as a PDF in any case.
 */
function usePDFURL(file: StreamedFile, enabled: boolean): MediaURLState {
  const { pickedUrl, id, isActive, metadata, expiresAt, isPermanentFailure } = file
  const stableURL = absolutizeAPIPath(attachmentDownloadPath(id))
  const isKnownPDF = normalizeContentType(metadata.data?.content_type ?? '') === 'application/pdf'
  const isSameOrigin = isKnownPDF && expiresAt !== undefined && isSameOriginHTTPURL(stableURL)
  const isFetched =
    enabled && isActive && !isSameOrigin && metadata.data !== undefined && (expiresAt !== undefined || !isKnownPDF)
  const own = useQuery({ ...previewPdfOptions(id), enabled: isFetched && !metadata.isError })
  const isForeign = enabled && id === '' && pickedUrl !== ''
  const foreign = useQuery({ ...foreignPdfOptions(pickedUrl), enabled: isForeign })
  const url = usePDFObjectURL(isForeign ? foreign.data : isPermanentFailure ? undefined : own.data)

  const fetched = (failed: boolean) => ({ url, pending: !failed && url === '', failed })
  if (isForeign) return fetched(foreign.isError)
  if (!isActive) return ready(pickedUrl)
  if (isSameOrigin) return ready(stableURL)
  if (isFetched) return fetched(metadata.isError || own.isError)
  // Without the record it is unknown whether the file is a PDF.
  return metadata.data ? signedOrPicked(file) : { url: '', pending: !metadata.isError, failed: metadata.isError }
}

/** Returns a URL from which the viewer's media player or PDF frame can load a file. */
export function useFreshStreamedMediaURL(
  attachmentId: string | undefined,
  rawPickedUrl: string,
  enabled: boolean,
  pdf = false,
  workspaceId?: string,
): StreamedMediaState {
  const file = useStreamedFile(attachmentId, rawPickedUrl, enabled, workspaceId)
  const pdfURL = usePDFURL(file, enabled && pdf)
  return { ...(pdf ? pdfURL : streamURL(file)), refreshIfExpired: file.refreshIfExpired }
}
