import { THEME_PACKAGE_MAX_BYTES } from '@quorvel/core/appearance/themes/parse-theme.ts'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { AttachmentDownloadProvider } from '../../../editor/attachments/attachment-download.tsx'
import { Attachment } from '../../../editor/attachments/attachment.tsx'
import {
  orderStandaloneAttachments,
  selectStandaloneAttachments,
  standaloneAttachmentGroup,
} from '../../../editor/attachments/standalone-attachments.ts'
import { useAttachmentVersions, VersionBadge } from '../../deliverables/attachment-versions.tsx'

const InstallAttachedTheme = lazyComponent<{ attachment: FileAttachment }>(async () => ({
  default: (await import('../../../appearance/install/install-attached-theme.tsx')).InstallAttachedTheme,
}))

const mayBeTheme = ({ filename, size_bytes: size = 0, uploader_type: uploader }: FileAttachment) =>
  uploader === 'agent' && /\.zip$/i.test(filename) && size <= THEME_PACKAGE_MAX_BYTES

interface AttachmentListProps {
  attachments: readonly FileAttachment[] | undefined
  /** The text above the list. Files that it shows inline are not repeated. */
  content?: string
  className?: string
  /** Called to remove a file. If undefined, the files have no remove buttons. */
  onRemove?: (attachmentId: string) => void
}

/** Attachments that the text doesn't show inline: images first, then other files. */
export function AttachmentList({ attachments = [], content = '', className, onRemove }: AttachmentListProps) {
  const versions = useAttachmentVersions()
  if (attachments.length === 0) return null
  const files = orderStandaloneAttachments(selectStandaloneAttachments(content, attachments))
  if (files.length === 0) return null
  const { image: images = [], file: others = [] } = Object.groupBy(files, standaloneAttachmentGroup)
  const card = (attachment: FileAttachment) => {
    const version = versions.get(attachment.id)
    return (
      <Attachment
        key={attachment.id}
        attachment={{ kind: 'record', attachment }}
        layout="card"
        badge={version !== undefined && <VersionBadge version={version} />}
        action={!onRemove && mayBeTheme(attachment) && <InstallAttachedTheme attachment={attachment} />}
        editable={onRemove !== undefined}
        {...(onRemove && { onDelete: () => onRemove(attachment.id) })}
      />
    )
  }
  return (
    <AttachmentDownloadProvider attachments={attachments}>
      <div className={cn('flex flex-col gap-2', className)}>
        {images.length > 0 && (
          <div data-comment-image-list="" className="flex flex-col items-start gap-2">
            {images.map(card)}
          </div>
        )}
        {others.length > 0 && (
          <div className="grid grid-cols-[repeat(auto-fill,min(15rem,100%))] gap-2">{others.map(card)}</div>
        )}
      </div>
    </AttachmentDownloadProvider>
  )
}
