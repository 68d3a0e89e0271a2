import { useIsPainted } from '@quorvel/core/lib/use-is-painted.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceSlug } from '@quorvel/core/paths/workspace-slug.tsx'
import { ErrorBoundary } from '@quorvel/ui/components/error-boundary.tsx'
import { useOnClosed } from '@quorvel/ui/hooks/use-on-closed.ts'
import { useQueryClient } from '@tanstack/react-query'
import type { Editor } from '@tiptap/core'
import { useEffect, useImperativeHandle, useLayoutEffect, useRef, useState, type Ref } from 'react'
import { toast } from 'sonner'
import { useAppOrigin } from '../navigation/app-origin.ts'
import { useOptionalNavigation } from '../navigation/navigation-context.tsx'
import { openLink } from '../navigation/open-link.ts'
import { RichContent } from '../rich-content/rich-content.tsx'
import { AttachmentDownloadProvider } from './attachments/attachment-download.tsx'
import { useOpenAttachmentLink } from './attachments/use-open-attachment-link.ts'
import { BlockHandle } from './block-handle/block-handle.tsx'
import { EditorBubbleMenu } from './bubble-menu/editor-bubble-menu.tsx'
import { TextFrame } from './composer/text-frame.tsx'
import type { ContentEditorHandle } from './content-editor-handle.ts'
import type { ContentEditorProps } from './content-editor-props.ts'
import { createEditorExtensions } from './extensions/index.ts'
import './editor.css'
import { editorOptions } from './host/editor-options.ts'
import { EditorSession } from './host/editor-session.ts'
import type { LinkDependencies } from './host/link-clicks.ts'
import { NodeViews } from './host/node-views.tsx'
import { createQuickActionSource } from './host/quick-action-source.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useOwnUploads } from './host/use-own-uploads.ts'
import { useUploadingReports } from './host/use-uploading-reports.ts'
import { LinkHoverCard } from './links/link-hover-card.tsx'
import { useLinkHover } from './links/use-link-hover.ts'

/**
 * The Markdown editor. It is only for editing: `RichContent` renders texts for reading. To disable an editor, wrap
 * it in an element with `aria-disabled` and without pointer events.
 */
export function ContentEditor(props: ContentEditorProps & { ref?: Ref<ContentEditorHandle> }) {
  const text = props.collaboration ? undefined : (props.value ?? props.defaultValue)
  return (
    // Otherwise, an error in one text would replace the whole page by an error message.
    <ErrorBoundary {...(text && { fallback: () => <RichContent content={text} /> })}>
      <MountedEditor {...props} />
    </ErrorBoundary>
  )
}

function MountedEditor({ ref, ...props }: ContentEditorProps & { ref?: Ref<ContentEditorHandle> }) {
  const { value, placeholder, ariaLabel, className, quickActionMenu, currentIssueId, selectionAction } = props
  const host = useLatest(props)
  const { uploadRef, files } = useOwnUploads(host, props.attachments)
  const attachmentLinks = useOpenAttachmentLink(files)
  const links = useLatest(useLinkDependencies(attachmentLinks.open))
  const tellLeftBehind = useLatest(useLeftBehindToast(Boolean(props.onUploadFile)))
  const [session] = useState(() => new EditorSession(host, uploadRef, links))
  const [quickActions] = useState(createQuickActionSource)
  const [editor, setEditor] = useState<Editor | null>(null)
  // Handles and menus mount after the first paint of the text.
  const hasTools = useIsPainted()
  const frame = useRef<HTMLDivElement>(null)
  const place = useRef<HTMLDivElement>(null)
  const queryClient = useQueryClient()
  const hover = useLinkHover(frame, () => editor?.state.selection.empty === false)

  useImperativeHandle(ref, () => session, [session])
  useEffect(() => quickActions.show(quickActionMenu), [quickActions, quickActionMenu])
  useEffect(() => session.dress({ placeholder, ariaLabel, className }), [session, placeholder, ariaLabel, className])
  // A layout effect, because its cleanup runs while the text is still in the page and has the focus.
  useLayoutEffect(() => {
    session.takeOverCaret()
    return () => session.leaveCaret()
  }, [session])
  // An effect, because creating the editor during rendering would delay the first paint of the page. The editor outlives the
  // cleanup: while its page is hidden behind another tab, it is kept.
  useEffect(() => {
    const options = editorOptions(host, {
      queryClient,
      uploadRef,
      quickActionMenu: quickActions.source,
      onFilesLeftBehind: (names) => tellLeftBehind.current(names),
    })
    setEditor(session.start(place.current!, () => createEditorExtensions(options)))
    return () => session.leave()
  }, [session, host, queryClient, uploadRef, quickActions, tellLeftBehind])
  useOnClosed(() => session.end())
  useEffect(() => {
    if (editor) host.current.onReady?.()
  }, [editor, host])
  useEffect(() => session.follow(value), [session, value])
  useUploadingReports(editor, props.onUploadingChange)

  return (
    <AttachmentDownloadProvider attachments={files}>
      <TextFrame ref={frame} focusText={() => session.focusAtEnd()} className="min-h-0 flex-1">
        <div ref={place} />
        {editor && <NodeViews editor={editor} />}
        {editor && hasTools && (
          <>
            {props.showBlockHandles && <BlockHandle editor={editor} containerRef={frame} />}
            {props.showBubbleMenu !== false && (
              <EditorBubbleMenu editor={editor} currentIssueId={currentIssueId} selectionAction={selectionAction} />
            )}
            <LinkHoverCard {...hover} />
            {attachmentLinks.modal}
          </>
        )}
      </TextFrame>
    </AttachmentDownloadProvider>
  )
}

function useLeftBehindToast(acceptsFiles: boolean) {
  const { t } = useT('editor')
  const locale = useLocale()
  return (names: string[]) => {
    const filenames = new Intl.ListFormat(locale).format(names)
    toast.warning(
      acceptsFiles ? t(($) => $.upload.left_behind, { filenames }) : t(($) => $.upload.not_accepted, { filenames }),
    )
  }
}

function useLinkDependencies(openAttachment: (address: string) => boolean): LinkDependencies {
  const slug = useWorkspaceSlug()
  const appOrigin = useAppOrigin()
  const hasTabs = Boolean(useOptionalNavigation()?.openInNewTab)
  return { hasTabs, openAttachment, open: (address, intent) => openLink(address, slug, appOrigin, intent) }
}
