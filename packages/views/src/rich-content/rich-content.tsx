import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { showExactly } from '@quorvel/core/lib/show-exactly.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceSlug } from '@quorvel/core/paths/workspace-slug.tsx'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { ErrorBoundary } from '@quorvel/ui/components/error-boundary.tsx'
import { findCodeRanges } from '@quorvel/ui/markdown/code-ranges.ts'
import { breakLongWords } from '@quorvel/ui/lib/long-word.tsx'
import { RangeSet } from '@quorvel/ui/markdown/ranges.ts'
import { downloadBlob } from '@quorvel/ui/lib/download-blob.ts'
import { Download } from 'lucide-react'
import { useMemo, useRef, type MouseEvent } from 'react'
import { AttachmentDownloadProvider } from '../editor/attachments/attachment-download.tsx'
import { useOpenAttachmentLink } from '../editor/attachments/use-open-attachment-link.ts'
import { followLink } from '../editor/host/link-clicks.ts'
import { LinkHoverCard } from '../editor/links/link-hover-card.tsx'
import { useLinkHover } from '../editor/links/use-link-hover.ts'
import { useAppOrigin } from '../navigation/app-origin.ts'
import { useOptionalNavigationActions } from '../navigation/navigation-context.tsx'
import { openLink } from '../navigation/open-link.ts'
import { renderInFull } from './render-in-full.tsx'
import { cachedRenderMarkdown, renderMarkdown } from './render-markdown.tsx'
import { rendersAsPlainText } from './renders-as-plain-text.ts'
import { RichLinksContext } from './rich-links.ts'
import { RichTableSourceContext } from './table/table-source.ts'

export interface RichContentProps {
  /** The stored Markdown. */
  content: string
  /** The files that belong to the text. */
  attachments?: readonly FileAttachment[] | undefined
  /** "compact" is for chats and table cells, "document" for whole files. */
  density?: 'compact' | 'document' | undefined
  /** "streaming" means that the text is still arriving. */
  phase?: 'settled' | 'streaming'
  /** Shows everything that the text contains. For files that a person approves and an agent then reads. */
  isInFull?: boolean
  className?: string | undefined
}

const chips = '.issue-mention, .project-mention, .doc-mention'
const noFiles: readonly FileAttachment[] = []

/** A link or image at the end of the text whose address is incomplete. */
const incompleteLink = /(?<!\\)!?\[[^[\]\n]*(?:\]\([^()\s]*)?$/

function withoutIncompleteLink(text: string): string {
  const start = text.search(incompleteLink)
  // In code it is only a bracket.
  return start === -1 || new RangeSet(findCodeRanges(text)).at(start) ? text : text.slice(0, start)
}

/** Renders a Markdown text by users or agents for reading. */
export const RichContent = (props: RichContentProps) =>
  rendersAsPlainText(props.content) ? (
    <PlainTextContent {...props} />
  ) : (
    // Otherwise, an error in one text would replace the whole page by an error message.
    <ErrorBoundary resetKeys={[props.content]} fallback={() => <PlainTextContent {...props} />}>
      <MarkdownContent {...props} />
    </ErrorBoundary>
  )

function MarkdownContent({
  content: given,
  attachments = noFiles,
  density,
  phase = 'settled',
  isInFull = false,
  className,
}: RichContentProps) {
  const cdnDomain = useConfigStore((config) => config.cdnDomain)
  const slug = useWorkspaceSlug()
  const appOrigin = useAppOrigin()
  const hasTabs = Boolean(useOptionalNavigationActions()?.openInNewTab)
  const { resolve, open: openAttachment, modal } = useOpenAttachmentLink(attachments)
  const wrapper = useRef<HTMLDivElement>(null)
  const hover = useLinkHover(wrapper)

  // A link appears once it is complete. Until then, its brackets and address would be visible as text.
  const content = phase === 'settled' ? given : withoutIncompleteLink(given)
  const { processed, element } = useMemo(() => {
    if (isInFull) return renderInFull(content)
    // Intermediate states of a text that is still arriving aren't cached, because they would replace all other entries.
    return phase === 'settled' ? cachedRenderMarkdown(content, cdnDomain) : renderMarkdown(content, cdnDomain)
  }, [content, cdnDomain, phase, isInFull])
  const tableSource = useMemo(() => ({ source: content, rendered: processed }), [content, processed])
  const links = useMemo(
    () => ({
      // Without a workspace, a link to one of its pages shows its address instead of the page's name.
      slug: isInFull ? null : slug,
      appOrigin,
      isAttachment: (address: string) => resolve(address) !== undefined,
    }),
    [slug, appOrigin, resolve, isInFull],
  )

  const follow = (event: MouseEvent) => {
    // Chips handle their clicks themselves.
    if (event.defaultPrevented || (event.target as Element).closest(chips)) return
    // Without tabs of its own, the app lets the browser open new tabs and windows.
    if (!hasTabs && (event.button === 1 || event.metaKey || event.ctrlKey || event.shiftKey)) return
    followLink(event.nativeEvent, {
      hasTabs,
      openAttachment,
      open: (address, intent) => openLink(address, slug, appOrigin, intent),
    })
  }
  return (
    <AttachmentDownloadProvider attachments={attachments}>
      {/* This only handles bubbled clicks. The links inside can be focused, and pressing Enter on one also triggers a click. */}
      {/* oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions */}
      <div
        ref={wrapper}
        data-qv="content"
        data-density={density}
        className={cn('written-content', isInFull && '[&_pre]:wrap-anywhere [&_pre]:whitespace-pre-wrap', className)}
        onClick={follow}
        onAuxClick={follow}
      >
        <RichTableSourceContext value={tableSource}>
          <RichLinksContext value={links}>{element}</RichLinksContext>
        </RichTableSourceContext>
      </div>
      {/* Mounted on first use, because most texts are read without hovering a link. */}
      {hover.anchorEl && <LinkHoverCard {...hover} />}
      {modal}
    </AttachmentDownloadProvider>
  )
}

/** Shows a text as plain text, because it can't be rendered as Markdown. Also offers to download it. */
function PlainTextContent({ content, density, isInFull, className }: RichContentProps) {
  const { t } = useT('editor')
  const download = () => downloadBlob(new Blob([content], { type: 'text/plain;charset=utf-8' }), 'content.txt')
  return (
    <div data-qv="content" data-density={density} className={cn('written-content', className)}>
      <div data-find-ignore="" className="flex flex-wrap items-center gap-2 text-muted-foreground">
        <span>{t(($) => $.plain_text.notice)}</span>
        <Button variant="outline" size="sm" onClick={download}>
          <Download size={16} />
          {t(($) => $.plain_text.download)}
        </Button>
      </div>
      <pre className="max-h-[60vh] overflow-y-auto wrap-anywhere whitespace-pre-wrap">
        <code>{breakLongWords(isInFull ? showExactly(content) : content)}</code>
      </pre>
    </div>
  )
}
