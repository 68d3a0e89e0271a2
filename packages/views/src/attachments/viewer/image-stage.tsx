import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useCallback, useEffect, useState } from 'react'
import { useResignedInlineMedia } from '../../editor/attachments/use-inline-media.ts'
import { useZoomCanvas } from '../zoom/use-zoom-canvas.ts'
import { ZoomCanvas } from '../zoom/zoom-canvas.tsx'
import { ZoomControls } from '../zoom/zoom-controls.tsx'
import type { PixelSize } from '../zoom/zoom-transform.ts'
import type { PreviewSource } from './preview-source.ts'
import { derivePreviewState } from './preview-state.ts'
import { PreviewLoading, UnsupportedFallback } from './stage-parts.tsx'

/** Returns a valid URL for an image. Also used for prefetching, so that both share the same request. */
function usePreviewImage(source: PreviewSource, currentMetadata?: FileAttachment) {
  const { attachmentId, workspaceId, mediaUrl } = derivePreviewState(source)
  return useResignedInlineMedia(attachmentId, mediaUrl, true, {
    refreshOnMount: true,
    metadataSource: source.kind === 'url' && attachmentId ? 'markdown-link' : 'workspace',
    workspaceId,
    currentMetadata,
  })
}

/** Loads an image that the user may open next into the browser's cache. Renders nothing. */
export function PreviewImagePrefetch({ source }: { source: PreviewSource }) {
  const { url, pending } = usePreviewImage(source)
  useEffect(() => {
    if (url && !pending) new Image().src = url
  }, [url, pending])
  return null
}

interface SettledImage {
  url: string
  identity: string
}

/**
 * Returns the URL of the image to display. The previous image stays visible until the next one is decoded, so that the
 * viewer is never empty in between.
 */
export function useSettledImageURL(
  targetUrl: string,
  enabled: boolean,
  onLoadError: () => void,
  identity = targetUrl,
  pending = false,
): string {
  const [settled, setSettled] = useState<SettledImage>()
  const latestOnLoadError = useLatest(onLoadError)
  useEffect(() => {
    if (!enabled || !targetUrl) return undefined
    let isCurrent = true
    const probe = new Image()
    probe.src = targetUrl
    probe.decode().then(
      () => {
        if (isCurrent) setSettled({ url: targetUrl, identity })
      },
      () => {
        if (isCurrent) latestOnLoadError.current()
      },
    )
    return () => {
      isCurrent = false
    }
  }, [targetUrl, enabled, identity, latestOnLoadError])
  if (!enabled || !settled || (pending && settled.identity === identity)) return targetUrl
  return settled.url
}

interface ImageStageProps {
  source: PreviewSource
  /** The attachment's record, if it was just fetched. */
  currentMetadata?: FileAttachment | undefined
  onImageError?: (() => void) | undefined
  /** True if the image could not be loaded but the viewer must still show it. */
  imageFailed: boolean
  /** True if the left and right arrow keys switch between files. They then don't move the image. */
  hasPager: boolean
}

export function ImageStage({ source, currentMetadata, onImageError, imageFailed, hasPager }: ImageStageProps) {
  const { t } = useT('editor')
  const { attachmentId, mediaUrl, filename } = derivePreviewState(source)
  const identity = attachmentId ?? mediaUrl
  const media = usePreviewImage(source, currentMetadata)
  const [failedIdentity, setFailedIdentity] = useState<string>()
  const fail = (failed = identity) => {
    setFailedIdentity(failed)
    onImageError?.()
  }
  const latestFail = useLatest(fail)
  const shownUrl = useSettledImageURL(media.url, true, () => fail(), identity, media.pending)
  useEffect(() => {
    if (media.failed) latestFail.current(identity)
  }, [media.failed, identity, latestFail])

  // If the viewer has several files, its caller handles broken images, for example by skipping them.
  const isBroken = imageFailed || (!onImageError && failedIdentity === identity)
  if (isBroken) return <UnsupportedFallback message={t(($) => $.attachment.preview_failed)} />
  if (!shownUrl) return <PreviewLoading />
  return <ImagePreview url={shownUrl} alt={filename} hasPager={hasPager} onError={() => fail()} />
}

interface ImagePreviewProps {
  url: string
  alt: string
  hasPager: boolean
  onError: () => void
}

/** An image that the user can zoom and move. */
function ImagePreview({ url, alt, hasPager, onError }: ImagePreviewProps) {
  const { t } = useT('editor')
  const [measured, setMeasured] = useState<{ url: string; size: PixelSize }>()
  const size = measured?.url === url ? measured.size : undefined
  const canvas = useZoomCanvas({ content: size, horizontalArrowPan: !hasPager })
  const measure = useCallback((image: HTMLImageElement | null) => {
    if (!image?.complete || image.naturalWidth === 0 || image.naturalHeight === 0) return
    const next = { width: image.naturalWidth, height: image.naturalHeight }
    const address = image.getAttribute('src')!
    setMeasured((held) => (held?.url === address ? held : { url: address, size: next }))
  }, [])
  return (
    <div className="relative size-full">
      {/* oxlint-disable-next-line jsx-a11y/no-autofocus -- so that the keys zoom at once */}
      <ZoomCanvas canvas={canvas} content={size} label={t(($) => $.image.canvas_label)} autoFocus>
        <img
          key={url}
          ref={measure}
          src={url}
          alt={alt}
          draggable={false}
          className={size ? 'size-full max-w-none' : 'max-h-full max-w-full object-contain'}
          onLoad={(event) => measure(event.currentTarget)}
          onError={onError}
        />
      </ZoomCanvas>
      <div className="absolute bottom-4 left-1/2 -translate-x-1/2 rounded-button border border-surface-border bg-surface p-0.5">
        <ZoomControls canvas={canvas} disabled={!size} />
      </div>
    </div>
  )
}
