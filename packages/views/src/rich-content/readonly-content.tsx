import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useWorkspaceSlug } from '@quorvel/core/paths/workspace-slug.tsx'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import type { MouseEvent } from 'react'
import { AttachmentDownloadProvider } from '../editor/attachments/attachment-records.tsx'
import { useOpenAttachmentLink } from '../editor/attachments/use-open-attachment-link.ts'
import { followLink } from '../editor/host/link-clicks.ts'
import { useAppOrigin } from '../navigation/app-origin.ts'
import { useOptionalNavigation } from '../navigation/navigation-context.tsx'
import { openLink } from '../navigation/open-link.ts'
import { cachedRenderMarkdown } from './render-markdown.tsx'

export interface ReadonlyContentProps {
  /** Markdown as it is stored. */
  content: string
  /** The files that the text belongs to. */
  attachments?: readonly FileAttachment[] | undefined
  className?: string
}

const chips = '.issue-mention, .project-mention, .doc-mention'
const noFiles: readonly FileAttachment[] = []

/** A text that people or agents have written, to be read. */
export function ReadonlyContent({ content, attachments = noFiles, className }: ReadonlyContentProps) {
  const cdnDomain = useConfigStore((config) => config.cdnDomain)
  const slug = useWorkspaceSlug()
  const appOrigin = useAppOrigin()
  const hasTabs = Boolean(useOptionalNavigation()?.openInNewTab)
  const { open: openAttachment, modal } = useOpenAttachmentLink(attachments)
  const follow = (event: MouseEvent) => {
    // Chips lead where they say by themselves.
    if (event.defaultPrevented || (event.target as Element).closest(chips)) return
    followLink(event.nativeEvent, {
      hasTabs,
      openAttachment,
      open: (address, intent) => openLink(address, slug, appOrigin, intent),
    })
  }
  return (
    <AttachmentDownloadProvider attachments={attachments}>
      {/* The links within are reached by keyboard themselves, and a key on them arrives here as a click. */}
      {/* oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions */}
      <div className={cn('written-content', className)} onClick={follow} onAuxClick={follow}>
        {cachedRenderMarkdown(content, cdnDomain)}
      </div>
      {modal}
    </AttachmentDownloadProvider>
  )
}
