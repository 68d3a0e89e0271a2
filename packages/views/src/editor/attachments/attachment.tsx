import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { iconForAttachment } from '@quorvel/core/paths/attachment-icon.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { Trash2, X } from 'lucide-react'
import { ROUTE_ICON_COMPONENTS } from '../../layout/route-icons.ts'
import { downloadFile, useImageAddress } from './file-address.ts'

/** A file that a text names by its address. */
export interface AttachmentByAddress {
  kind: 'url'
  url: string
  filename?: string
  uploading?: boolean
  width?: number
  height?: number
  /** What the caller knows the file to be. */
  forceKind?: 'image'
}

interface AttachmentProps {
  attachment: AttachmentByAddress
  editable?: boolean
  selected?: boolean
  onDelete?: () => void
}

// placeholder: preview and thumbnails
export function Attachment({ attachment, editable = false, selected = false, onDelete }: AttachmentProps) {
  const remove = editable ? onDelete : undefined
  const isImage = attachment.forceKind === 'image' && attachment.url !== ''
  return isImage ? (
    <ImageFigure image={attachment} selected={selected} onDelete={remove} />
  ) : (
    <FileRow file={attachment} onOpen={editable ? undefined : downloadFile} onDelete={remove} />
  )
}

interface ImageFigureProps {
  image: AttachmentByAddress
  selected: boolean
  onDelete: (() => void) | undefined
}

function ImageFigure({ image, selected, onDelete }: ImageFigureProps) {
  const { t } = useT('editor')
  const { url, filename = '', uploading, width, height } = image
  const { src, failed, onError } = useImageAddress(url)
  if (failed) return <FileRow file={image} onDelete={onDelete} />
  return (
    <figure className="group/image relative w-fit max-w-full" aria-busy={uploading}>
      <img
        src={src}
        alt={filename}
        width={width}
        height={height}
        onError={onError}
        className={cn(
          'h-auto max-h-120 w-auto max-w-full rounded-md border border-surface-border',
          uploading && 'opacity-50',
          selected && 'outline-2 -outline-offset-2 outline-ring',
        )}
      />
      {uploading && (
        <Spinner label={t(($) => $.file_card.uploading, { filename })} className="absolute inset-0 m-auto" />
      )}
      {onDelete && !uploading && (
        <IconButton
          label={t(($) => $.image.delete)}
          variant="outline"
          onClick={onDelete}
          className="absolute top-2 right-2 opacity-0 group-hover/image:opacity-100 focus-visible:opacity-100"
        >
          <Trash2 size={16} />
        </IconButton>
      )}
    </figure>
  )
}

interface FileRowProps {
  file: AttachmentByAddress
  onOpen?: ((address: string) => Promise<void>) | undefined
  onDelete: (() => void) | undefined
}

function FileRow({ file, onOpen, onDelete }: FileRowProps) {
  const { t } = useT('editor')
  const { filename = '', uploading, url } = file
  const Icon = ROUTE_ICON_COMPONENTS[iconForAttachment(filename)]
  const content = (
    <>
      {uploading ? <Spinner /> : <Icon size={16} className="text-muted-foreground" />}
      <span className={cn('truncate', uploading && 'text-muted-foreground')}>
        {uploading ? t(($) => $.file_card.uploading, { filename }) : filename}
      </span>
    </>
  )
  const look =
    'flex h-9 w-fit max-w-full items-center gap-2 rounded-md border border-surface-border bg-surface px-3 text-label'
  if (onOpen && url)
    return (
      <button type="button" className={cn(look, 'hover:bg-surface-hover')} onClick={() => void onOpen(url)}>
        {content}
      </button>
    )
  return (
    <div aria-busy={uploading} className={look}>
      {content}
      {onDelete && (
        <IconButton label={t(($) => $.attachment.remove)} size="icon-xs" onClick={onDelete} className="-mr-1.5">
          <X size={14} />
        </IconButton>
      )}
    </div>
  )
}
