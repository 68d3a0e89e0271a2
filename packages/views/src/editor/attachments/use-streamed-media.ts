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

/** Returns a URL from which the viewer's media player or PDF frame can load a file. */
export function useFreshStreamedMediaURL(
  attachmentId: string | undefined,
  rawPickedUrl: string,
  enabled: boolean,
  pdf = false,
  workspaceId?: string,
): StreamedMediaState {
  const pickedUrl = resolveLegacyLocalMediaURL(rawPickedUrl)
  const id = attachmentId || attachmentIdFromDownloadURL(pickedUrl) || ''
  const isActive = enabled && id !== '' && pickedUrl !== ''
  const metadata = useQuery({ ...streamResignOptions(id, workspaceId), enabled: isActive })
  const downloadUrl = metadata.data?.download_url ?? ''
  const expiresAt = capabilityExpiresAt(downloadUrl)
  const isPermanentFailure = metadata.isError && isPermanentAttachmentError(metadata.error)

  const stablePDFURL = absolutizeAPIPath(attachmentDownloadPath(id))
  // A frame would run an HTML response, so it only loads files that the server knows to be PDFs.
  const isKnownPDF = metadata.data?.content_type?.split(';')[0]?.trim().toLowerCase() === 'application/pdf'
  const isSameOriginPDF = isActive && pdf && isKnownPDF && expiresAt !== undefined && isSameOriginHTTPURL(stablePDFURL)
  const isFetchedPDF =
    isActive && pdf && !isSameOriginPDF && metadata.data !== undefined && (expiresAt !== undefined || !isKnownPDF)
  const ownPDF = useQuery({ ...previewPdfOptions(id), enabled: isFetchedPDF && !metadata.isError })
  const isForeignPDF = enabled && pdf && id === '' && pickedUrl !== ''
  const foreignPDF = useQuery({ ...foreignPdfOptions(pickedUrl), enabled: isForeignPDF })
  const pdfURL = usePDFObjectURL(isForeignPDF ? foreignPDF.data : isPermanentFailure ? undefined : ownPDF.data)

  const refreshIfExpired = async () => {
    if (!isActive || isPermanentFailure || expiresAt === undefined || !hasExpired(expiresAt)) return false
    const { isSuccess, data } = await metadata.refetch()
    return isSuccess && Boolean(data.download_url) && data.download_url !== downloadUrl
  }
  const answer = (url: string, { pending = false, failed = false } = {}) => ({ url, pending, failed, refreshIfExpired })

  if (isForeignPDF) return answer(pdfURL, { pending: !foreignPDF.isError && pdfURL === '', failed: foreignPDF.isError })
  if (!isActive) return answer(pickedUrl)
  if (isSameOriginPDF) return answer(stablePDFURL)
  if (isFetchedPDF) {
    const failed = metadata.isError || ownPDF.isError
    return answer(pdfURL, { pending: !failed && pdfURL === '', failed })
  }
  if (expiresAt !== undefined) return answer(absolutizeAPIPath(downloadUrl))
  if (metadata.data) return answer(isSignedAddress(downloadUrl) ? downloadUrl : pickedUrl)
  // Without the record it is unknown whether the file is a PDF.
  if (pdf) return answer('', { pending: !metadata.isError, failed: metadata.isError })
  return answer(pickedUrl, { pending: !metadata.isError })
}
