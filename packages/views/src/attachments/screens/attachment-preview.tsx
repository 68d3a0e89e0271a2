/*
 * Shows one attachment on its own page, taking the id from the path and a provisional name and
 * HTML address from the query string. The page is keyed by the id, so another attachment starts
 * with fresh state. A query loads the record, and the viewer appears once that record can be
 * displayed; until then there is a spinner or an error text. Address changes inside an HTML file
 * are written to the view state and read from there again on a later visit.
 */
import { api } from '@quorvel/core/api/client.ts'
import { getPreviewKind } from '@quorvel/core/attachments/preview-kind.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { decodeRouteParam, segmentsOf } from '@quorvel/core/paths/tab-url.ts'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { ErrorBoundary } from '@quorvel/ui/components/error-boundary.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { useQuery } from '@tanstack/react-query'
import { useCallback, useEffect } from 'react'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { useRestoredViewState, useViewStateWriter } from '../../platform/scroll-restoration.tsx'
import { normalizeHtmlPreviewAddress } from '../html/html-preview-address.ts'
import { PageHtmlFrame } from '../html/page-html-frame.tsx'
import { AttachmentPreviewStandalone } from '../viewer/attachment-preview-standalone.tsx'

const HTML_PREVIEW_ADDRESS_KEY = 'html-preview-address'

/**
 * False while there is no record. The first request is still made then, because `refetchOnMount`
 * only matters once data is cached.
 */
const isImage = (file: FileAttachment | undefined) =>
  file !== undefined && getPreviewKind(file.content_type ?? '', file.filename) === 'image'

/** The page at the URL of an attachment. */
export default function AttachmentPreviewRoute() {
  const { pathname, searchParams } = useNavigation()
  const id = decodeRouteParam(segmentsOf(pathname)[2] ?? '')
  if (!id) return null
  return (
    <ErrorBoundary resetKeys={[id]}>
      <AttachmentPreviewPage
        key={id}
        attachmentId={id}
        filename={searchParams.get('name') ?? ''}
        initialAddress={searchParams.get('loc') ?? ''}
      />
    </ErrorBoundary>
  )
}

interface AttachmentPreviewPageProps {
  attachmentId: string
  /** The file's name, shown until the attachment's record has loaded. */
  filename: string
  /** The query and fragment with which an HTML file is opened. */
  initialAddress: string
}

function AttachmentPreviewPage({ attachmentId, filename, initialAddress }: AttachmentPreviewPageProps) {
  const { t } = useT('editor')
  const { data, fetchStatus, isPending, isError } = useQuery({
    queryKey: ['attachment-preview-page', attachmentId],
    queryFn: () => api.getAttachment(attachmentId),
    staleTime: Infinity,
    // Images are always refetched, because their signed URLs may have expired since the last visit.
    refetchOnMount: ({ state }) => (isImage(state.data) ? 'always' : false),
    refetchOnWindowFocus: false,
    retry: false,
  })
  const record = data?.id === attachmentId ? data : undefined
  // A cached image record is held back during its refetch, since its URL may no longer work. A
  // paused request, for example while offline, also counts as loading.
  const isImageLoading = isImage(record) && fetchStatus !== 'idle'

  const title = record?.filename || filename
  useEffect(() => {
    if (title) document.title = title
  }, [title])

  // An address kept from an earlier visit takes precedence over the one in the URL, even if it is
  // empty.
  const kept = useRestoredViewState(HTML_PREVIEW_ADDRESS_KEY)
  const write = useViewStateWriter()
  const keepAddress = useCallback((address: string) => write(HTML_PREVIEW_ADDRESS_KEY, address), [write])

  // After a failed refetch, the query keeps the old record and also sets `isError`. An image is
  // then not shown, because its old URL may have expired, whereas other files are shown from the
  // cached record.
  if (record && !(isImage(record) && (isImageLoading || isError)))
    return (
      <AttachmentPreviewStandalone
        attachment={record}
        currentImageMetadata={isImage(record) ? record : undefined}
        HtmlFrame={PageHtmlFrame}
        initialHtmlAddress={normalizeHtmlPreviewAddress(typeof kept === 'string' ? kept : initialAddress)}
        onHtmlAddressChange={keepAddress}
      />
    )
  return (
    <div className="theme-dark flex size-full items-center justify-center gap-2 bg-[oklch(0.13_0.005_268)] text-muted-foreground">
      {isPending || isImageLoading ? (
        <>
          <Spinner />
          {t(($) => $.attachment.preview_loading)}
        </>
      ) : (
        t(($) => $.attachment.preview_failed)
      )}
    </div>
  )
}
