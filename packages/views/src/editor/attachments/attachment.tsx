import { canOpenPreview, getPreviewKind } from '@quorvel/core/attachments/preview-kind.ts'
import { toUploadResult } from '@quorvel/core/attachments/use-file-upload.ts'
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { dropdownPrimitives } from '@quorvel/ui/components/dropdown-menu.tsx'
import { Download, Eye, Link } from 'lucide-react'
import { useState, type MouseEvent, type ReactNode } from 'react'
import { usePreviewSequence } from '../../attachments/viewer/preview-sequence-context.ts'
import { useAttachmentPreview } from '../../attachments/viewer/use-attachment-preview.tsx'
import {
  findContextMenuScope,
  useContextMenuScope,
  type MenuAction,
  type ScopeSubmenu,
} from '../../context-menu/context-menu-scopes.ts'
import { ContextMenuScopeSubmenu } from '../../context-menu/menu-action-groups.tsx'
import { CLOSED_ROW_MENU, yieldsToTextMenu } from '../../popups/point-menu.ts'
import { AttachmentCard, AttachmentFileCard } from './attachment-cards.tsx'
import { useAttachmentDownloadResolver } from './attachment-download.tsx'
import { normalize, type AttachmentInput } from './attachment-input.ts'
import { ImageAttachmentView } from './image-attachment-view.tsx'
import { useImageThumbnails } from './image-thumbnails.tsx'
import {
  absolutizeMediaURL,
  attachmentIdFromDownloadURL,
  attachmentIdFromLocalUploadURL,
  attachmentIdFromStorageURL,
  isObjectURL,
} from './media-addresses.ts'
import { OriginalImageMenu } from './original-image-menu.tsx'
import { useCopyAttachmentLink } from './use-copy-attachment-link.ts'
import { useDownloadAttachment } from './use-download-attachment.ts'
import { useAttachmentThumbnailURL, useResignedInlineMedia } from './use-inline-media.ts'

export interface AttachmentProps {
  attachment: AttachmentInput
  /** Whether the file is in an editor that is not read-only. */
  editable?: boolean
  /** Whether the file is selected in the editor. */
  selected?: boolean
  onDelete?: () => void
  /** The layout: "block" for files in a text, "card" for files below it. */
  layout?: 'block' | 'card'
  /** Shown after the name on a file card. */
  badge?: ReactNode
  /** An additional button on a file card. */
  action?: ReactNode
  className?: string
}

/** Shows a file, either inside a text or in a list. */
export function Attachment({
  attachment,
  editable = false,
  selected = false,
  onDelete,
  layout = 'block',
  badge,
  action,
  className,
}: AttachmentProps) {
  const { t } = useT('editor')
  const cdnDomain = useConfigStore((config) => config.cdnDomain)
  const cdnSigned = useConfigStore((config) => config.cdnSigned)
  const { resolveAttachment, openByUrl } = useAttachmentDownloadResolver()
  const state = normalize(attachment, resolveAttachment, cdnDomain, cdnSigned)
  const { filename, contentType, attachmentId, record, uploading } = state
  const forceKind = attachment.kind === 'url' ? attachment.forceKind : undefined
  const kind = forceKind ?? (filename || contentType ? getPreviewKind(contentType, filename) : undefined)
  const isImage = kind === 'image'

  const thumbnailPath = record?.thumbnail_url ?? ''
  const [failedThumbnail, setFailedThumbnail] = useState<string>()
  const prefersThumbnails = useImageThumbnails()
  const wantsThumbnail =
    isImage && prefersThumbnails && !editable && !uploading && thumbnailPath !== '' && failedThumbnail !== thumbnailPath
  const thumbnail = useAttachmentThumbnailURL(attachmentId, thumbnailPath, wantsThumbnail)
  const showsThumbnail = wantsThumbnail && !thumbnail.failed

  const media = useResignedInlineMedia(attachmentId, state.url, isImage, { enabled: !showsThumbnail && !uploading })
  // An object URL is only valid in this page, so the stored URL is shared instead.
  const shareUrl = isObjectURL(media.url) ? state.url : media.url
  // The share URL can be a signed one, which expires. Whatever is copied needs the permanent URL that texts have.
  const storedUrl = record ? toUploadResult(record).markdownLink : attachment.kind === 'url' ? attachment.url : ''
  const linkUrl = absolutizeMediaURL(storedUrl)

  const sequence = usePreviewSequence()
  const { tryOpen, modal } = useAttachmentPreview()
  const openPreview = () => {
    const key = attachmentId || (attachment.kind === 'url' ? attachment.url : '')
    if (kind && key && sequence.openAt(key)) return
    if (record) tryOpen({ kind: 'full', attachment: { ...record, ...(media.url && { download_url: media.url }) } })
    else if (media.url) tryOpen({ kind: 'url', url: shareUrl, filename, forceKind: kind })
  }

  const download = useDownloadAttachment()
  const downloadId =
    attachmentId ??
    attachmentIdFromDownloadURL(state.url) ??
    attachmentIdFromLocalUploadURL(state.url) ??
    attachmentIdFromStorageURL(state.url, cdnDomain)
  const startDownload = () => {
    if (downloadId) return download(downloadId)
    if (shareUrl) openByUrl(shareUrl)
    return undefined
  }

  const canPreview = isImage ? media.url !== '' : shareUrl !== '' && canOpenPreview(kind, Boolean(attachmentId))
  const canDownload = shareUrl !== '' || Boolean(downloadId)
  const copyLink = useCopyAttachmentLink()
  const actions = (): MenuAction[] =>
    editable || uploading
      ? []
      : [
          ...(canPreview
            ? [{ key: 'preview', icon: Eye, label: t(($) => $.attachment.preview), onSelect: openPreview }]
            : []),
          ...(canDownload
            ? [
                {
                  key: 'download',
                  icon: Download,
                  label: t(($) => $.image.download),
                  onSelect: () => void startDownload(),
                },
              ]
            : []),
          ...(shareUrl
            ? [
                {
                  key: 'copy-link',
                  icon: Link,
                  label: t(($) => $.image.copy_link),
                  onSelect: () => void copyLink(linkUrl),
                },
              ]
            : []),
        ]
  const scopeRef = useContextMenuScope(() => ({ contentActions: actions() }), { content: !editable })

  const [menu, setMenu] = useState(CLOSED_ROW_MENU)
  const [submenu, setSubmenu] = useState<ScopeSubmenu | null>(null)
  const openImageMenu = (event: MouseEvent) => {
    if (yieldsToTextMenu(event.target)) return
    // Prevents the browser's own image menu, which would use the thumbnail instead of the full image.
    event.preventDefault()
    setSubmenu(findContextMenuScope(event.currentTarget.parentElement).submenu)
    setMenu({ open: true, point: { x: event.clientX, y: event.clientY } })
  }

  const remove = editable ? onDelete : undefined
  if (isImage)
    return (
      <>
        <ImageAttachmentView
          // The image stays empty while a signed URL is being fetched, because loading the stored one would fail.
          src={showsThumbnail ? thumbnail.url : media.pending ? '' : media.url}
          linkUrl={linkUrl}
          storedUrl={storedUrl}
          isForeign={!record}
          alt={filename}
          uploading={uploading}
          width={state.width}
          height={state.height}
          editable={editable}
          selected={selected}
          onView={openPreview}
          onDownload={startDownload}
          onDelete={remove}
          onError={showsThumbnail ? () => setFailedThumbnail(thumbnailPath) : undefined}
          onContextMenu={showsThumbnail ? openImageMenu : undefined}
          scopeRef={scopeRef}
          className={className}
        />
        {showsThumbnail && menu.point && attachmentId && (
          <OriginalImageMenu
            attachmentId={attachmentId}
            link={linkUrl}
            menu={menu}
            onOpenChange={(open) => setMenu(({ point }) => ({ open, ...(point && { point }) }))}
            onView={openPreview}
            onDownload={startDownload}
            trailing={<ContextMenuScopeSubmenu submenu={submenu} primitives={dropdownPrimitives} />}
          />
        )}
        {modal}
      </>
    )
  const shared = {
    filename,
    contentType,
    uploading,
    storedUrl,
    onPreview: openPreview,
    onDownload: startDownload,
    scopeRef,
  }
  return (
    <>
      {layout === 'card' ? (
        <AttachmentFileCard
          {...shared}
          sizeBytes={record?.size_bytes ?? 0}
          canPreview={canPreview}
          canDownload={canDownload}
          badge={badge}
          action={action}
          onDelete={remove}
        />
      ) : (
        <AttachmentCard {...shared} attachmentId={attachmentId} href={shareUrl} onDelete={remove} />
      )}
      {modal}
    </>
  )
}
