/*
 * Draws the small preview of an attachment that fills a tile. Images go through a chain of
 * fallbacks: the server's thumbnail, then the original file, then an icon. Other kinds get the
 * icon at once, with a type label if wanted. The icon also fills the tile while an address is
 * still being fetched. On a thumbnail, a right click opens a menu that works on the original file.
 */
import { getPreviewKind } from '@quorvel/core/attachments/preview-kind.ts'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { resolvePublicFileUrl } from '@quorvel/core/workspace/public-file-url.ts'
import { createElement, useState, type MouseEventHandler } from 'react'
import { fileIcon, fileTypeLabel } from '../../editor/attachments/file-icon.tsx'
import { OriginalImageMenu } from '../../editor/attachments/original-image-menu.tsx'
import { useDownloadAttachment } from '../../editor/attachments/use-download-attachment.ts'
import { useAttachmentThumbnailURL, useResignedInlineMedia } from '../../editor/attachments/use-inline-media.ts'
import { useRowMenu, type RowMenuState } from '../../popups/point-menu.ts'
import { useOpenAttachment } from './use-open-attachment.ts'

interface ThumbnailProps {
  attachment: FileAttachment
}

/** Preview of a file. Fills its container. */
export function DeliverableThumbnail({
  attachment,
  showTypeLabel = true,
}: ThumbnailProps & { showTypeLabel?: boolean }) {
  const { content_type = '', filename } = attachment
  if (getPreviewKind(content_type, filename) === 'image') return <ImageThumbnail attachment={attachment} />
  return <FileFace attachment={attachment} label={showTypeLabel ? fileTypeLabel(filename) : ''} />
}

function FileFace({ attachment: { content_type = '', filename }, label = '' }: ThumbnailProps & { label?: string }) {
  return (
    <span className="flex size-full flex-col items-center justify-center gap-1 bg-muted text-muted-foreground">
      {createElement(fileIcon(content_type, filename), { size: 20, 'aria-hidden': true })}
      {label && <span className="text-micro">{label}</span>}
    </span>
  )
}

/** The server's small copy of an image. Falls back to the image itself. */
function ImageThumbnail({ attachment }: ThumbnailProps) {
  const path = attachment.thumbnail_url ?? ''
  // Holds the path that failed, not a flag, so that a new thumbnail_url for the same attachment
  // gets its own try.
  const [failedPath, setFailedPath] = useState<string>()
  const { menu, openAtPointer, onOpenChange } = useRowMenu()
  const mayBeResized = path !== '' && path !== failedPath
  // Called on each render, as hooks must be. The last argument tells it whether the thumbnail is
  // still wanted.
  const resized = useAttachmentThumbnailURL(attachment.id, path, mayBeResized)
  if (!mayBeResized || resized.failed) return <OriginalImageThumbnail attachment={attachment} />
  // Still waiting for the address. The icon stands in here, so that the large original isn't
  // loaded while the small copy may yet arrive.
  if (!resized.url) return <FileFace attachment={attachment} />
  return (
    <>
      <TileImage src={resized.url} onError={() => setFailedPath(path)} onContextMenu={openAtPointer} />
      {/* The native context menu would copy and save the small version. */}
      {menu.point && (
        <TileImageMenu
          attachment={attachment}
          menu={menu}
          onOpenChange={(open) => onOpenChange(open, { reason: 'none' })}
        />
      )}
    </>
  )
}

function OriginalImageThumbnail({ attachment }: ThumbnailProps) {
  const [failedUrl, setFailedUrl] = useState<string>()
  // Uses || so that an empty string falls through like a missing one: with download_url '' and a
  // markdown_url, the markdown_url is taken.
  const address = attachment.download_url || attachment.markdown_url || attachment.url
  const { url, pending } = useResignedInlineMedia(attachment.id, resolvePublicFileUrl(address) ?? '', true)
  // The end of the chain: with no address, or one the browser could not load, the icon stays. A
  // different url gets a new try, because only the failed one is remembered.
  if (pending || !url || url === failedUrl) return <FileFace attachment={attachment} />
  return <TileImage src={url} onError={() => setFailedUrl(url)} />
}

interface TileImageProps {
  src: string
  onError: () => void
  /**
   * Left out for the original, where the native menu already acts on the full image.
   */
  onContextMenu?: MouseEventHandler
}

const TileImage = (props: TileImageProps) => (
  // The control around it already names the file.
  <img {...props} alt="" loading="lazy" decoding="async" draggable={false} className="size-full object-cover" />
)

interface TileImageMenuProps extends ThumbnailProps {
  menu: RowMenuState
  onOpenChange: (open: boolean) => void
}

function TileImageMenu({ attachment, menu, onOpenChange }: TileImageMenuProps) {
  // These hooks run only once the menu has a point, not for each thumbnail in a grid.
  const { open, modal } = useOpenAttachment()
  const download = useDownloadAttachment()
  return (
    <>
      <OriginalImageMenu
        attachmentId={attachment.id}
        link={resolvePublicFileUrl(attachment.markdown_url) ?? undefined}
        menu={menu}
        onOpenChange={onOpenChange}
        onView={() => open(attachment)}
        onDownload={() => download(attachment.id, attachment.workspace_id)}
      />
      {modal}
    </>
  )
}
