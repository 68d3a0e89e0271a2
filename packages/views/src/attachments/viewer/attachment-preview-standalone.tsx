import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { useMemo, type ComponentType } from 'react'
import type { HtmlFrameProps } from '../html/html-preview-body.tsx'
import { PreviewPanel } from './preview-panel.tsx'

interface AttachmentPreviewStandaloneProps {
  attachment: FileAttachment
  /** The record of an image that the page has just fetched, so that the viewer doesn't fetch it again. */
  currentImageMetadata?: FileAttachment | undefined
  HtmlFrame: ComponentType<HtmlFrameProps>
  initialHtmlAddress: string
  onHtmlAddressChange: (address: string) => void
}

/** The attachment viewer on its own page. */
export function AttachmentPreviewStandalone({ attachment, ...props }: AttachmentPreviewStandaloneProps) {
  const source = useMemo(() => ({ kind: 'full', attachment }) as const, [attachment])
  return (
    <div className="size-full bg-[oklch(0.13_0.005_268)]">
      <PreviewPanel source={source} {...props} />
    </div>
  )
}
