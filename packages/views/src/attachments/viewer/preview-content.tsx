/*
 * Picks the view for the current file and feeds it. The kind, name and addresses come from the
 * stage context, while the source, parse result and display choices come in as properties, so both
 * have to describe the same file. Text-backed views get their text through the render function
 * given to `TextBackedPreview`. PDF, video and audio first need a streaming URL, which
 * `StreamedStage` obtains before it mounts a frame or player.
 */
import { TEXT_BACKED_KINDS } from '@quorvel/core/attachments/preview-kind.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { useColourMode } from '@quorvel/ui/colour-mode.tsx'
import type { ReactNode } from 'react'
import { useFreshStreamedMediaURL } from '../../editor/attachments/use-streamed-media.ts'
import { CodeBlockStatic } from '../../rich-content/code/code-block-static.tsx'
import { languageForPath } from '../../rich-content/highlight-code.ts'
import { RichContent } from '../../rich-content/rich-content.tsx'
import { tableDelimiter } from '../../rich-content/table/delimited-text.ts'
import { TablePreview } from '../../rich-content/table/table-preview.tsx'
import { ImageStage } from './image-stage.tsx'
import { MediaPlayer } from './media-player.tsx'
import type { PreviewSource } from './preview-source.ts'
import {
  DocumentSheet,
  PreviewLoading,
  UnsupportedFallback,
  useCloseOnGround,
  usePreviewStage,
} from './stage-parts.tsx'
import type { StructuredParseResult } from './structured-data.ts'
import { StructuredTree } from './structured-tree.tsx'
import { TextBackedPreview } from './text-backed-preview.tsx'

export interface PreviewContentProps {
  source: PreviewSource
  /** Whether to wrap long lines of code. */
  wrap: boolean
  /** Whether to show the source text of a file that also has a rendered view. */
  showsSource: boolean
  /**
   * The result for a structured file. While it is undefined, the text is shown as plain code
   * without an error message.
   */
  parsed: StructuredParseResult | undefined
  /** Renders the page of an HTML file. */
  renderPage: (html: string) => ReactNode
  /**
   * This and the three properties below only reach `ImageStage` and have no effect on other kinds.
   */
  currentImageMetadata?: FileAttachment | undefined
  onImageError?: (() => void) | undefined
  imageFailed?: boolean | undefined
  hasPager: boolean
}

/** Renders a file with the view for its type. */
export function PreviewContent({
  source,
  wrap,
  showsSource,
  parsed,
  renderPage,
  currentImageMetadata,
  onImageError,
  imageFailed = false,
  hasPager,
}: PreviewContentProps) {
  const { t } = useT('editor')
  const { resolvedMode } = useColourMode()
  const { state } = usePreviewStage()
  const onGroundClick = useCloseOnGround()
  const { kind, attachmentId, mediaUrl, filename, contentType } = state
  // A kind in `TEXT_BACKED_KINDS` needs an attachment id, so such a file known only by its URL
  // gets the fallback.
  if (!kind || (TEXT_BACKED_KINDS.has(kind) && !attachmentId))
    return <UnsupportedFallback message={t(($) => $.attachment.preview_unsupported)} />
  // The key remounts the view for each file, so that it doesn't keep the state of the previous one.
  const key = attachmentId ?? mediaUrl
  // The language follows from the file's name unless the caller passes one, as the HTML view does.
  const code = (text: string, language = languageForPath(filename)) => (
    <DocumentSheet width="code">
      <div className="written-content">
        <CodeBlockStatic
          lineNumbers
          wrap={wrap}
          language={language}
          body={text}
          className="border-0 bg-transparent p-0"
        />
      </div>
    </DocumentSheet>
  )
  switch (kind) {
    case 'pdf':
    case 'video':
    case 'audio':
      // Without the key, going from one video to the next would keep the same `MediaPlayer`. It
      // would take the second file's URL for a renewed URL of the first, so a video left at 40
      // seconds would make the next one start there.
      return <StreamedStage key={key} kind={kind} />
    case 'image':
      return (
        <ImageStage
          source={source}
          currentMetadata={currentImageMetadata}
          onImageError={onImageError}
          imageFailed={imageFailed}
          hasPager={hasPager}
        />
      )
    case 'markdown':
      return (
        <TextBackedPreview>
          {(text) => (
            <DocumentSheet width="prose">
              <RichContent
                content={text}
                density="document"
                attachments={source.kind === 'full' ? [source.attachment] : undefined}
              />
            </DocumentSheet>
          )}
        </TextBackedPreview>
      )
    case 'html':
      // The choice is made inside the callback, so page and source are drawn from the same text.
      return <TextBackedPreview>{(text) => (showsSource ? code(text, 'xml') : renderPage(text))}</TextBackedPreview>
    case 'table':
      // The panel puts everything in the dark theme. This class returns the table to the user's
      // own colour mode.
      return (
        <TextBackedPreview>
          {(text) => (
            <div className={`theme-${resolvedMode} size-full text-foreground`}>
              <TablePreview
                key={key}
                text={text}
                delimiter={tableDelimiter(contentType, filename)}
                onGroundClick={onGroundClick}
              />
            </div>
          )}
        </TextBackedPreview>
      )
    case 'structured':
      return (
        <TextBackedPreview>
          {(text) => {
            if (parsed?.ok && !showsSource)
              return (
                <DocumentSheet width="code">
                  <StructuredTree key={key} value={parsed.value} />
                </DocumentSheet>
              )
            // An `ok` result only gets here if the source was requested. Past this line the result
            // is a failed one, so `parsed.message` exists.
            if (!parsed || parsed.ok) return code(text)
            return (
              <div className="flex size-full flex-col">
                <p role="status" className="mx-auto flex-none px-4 pb-3 text-center text-muted-foreground">
                  {t(($) => $.attachment.structured_parse_failed)}{' '}
                  <code className="font-mono text-caption">{parsed.message}</code>
                </p>
                <div className="min-h-0 flex-1">{code(text)}</div>
              </div>
            )
          }}
        </TextBackedPreview>
      )
    default:
      // Kinds without a case of their own, such as `text`, are shown as code.
      return <TextBackedPreview>{(text) => code(text)}</TextBackedPreview>
  }
}

/** Renders PDF, video and audio files, which the browser loads in parts. */
function StreamedStage({ kind }: { kind: 'pdf' | 'video' | 'audio' }) {
  const { t } = useT('editor')
  const { attachmentId, mediaUrl, workspaceId, filename } = usePreviewStage().state
  const isPdf = kind === 'pdf'
  const { url, pending, failed, refreshIfExpired } = useFreshStreamedMediaURL(
    attachmentId,
    mediaUrl,
    true,
    isPdf,
    workspaceId,
  )
  // This comes before the loading check, because a failed PDF without a URL would otherwise stay
  // on the loading view. Video and audio go on to `MediaPlayer`, which handles loading errors
  // itself through `refreshIfExpired`.
  if (isPdf && failed) return <UnsupportedFallback message={t(($) => $.attachment.preview_failed)} />
  if (!url || pending) return <PreviewLoading />
  // oxlint-disable-next-line react/iframe-missing-sandbox -- the browser's own viewer runs in no sandbox, and the file is known to be a PDF
  if (isPdf) return <iframe src={url} title={filename} className="size-full border-0" />
  // The return for PDFs narrows `kind` to the two values that `MediaPlayer` accepts.
  return <MediaPlayer kind={kind} url={url} title={filename} refreshIfExpired={refreshIfExpired} />
}
