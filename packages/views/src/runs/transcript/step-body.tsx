/*
 * Renders the content of one transcript item in a view that suits it. An image result takes
 * precedence; otherwise the item becomes a tagged detail, and its kind selects a diff, patch,
 * file, command or plain text view. A patch is split into one section per file, and these reuse
 * the views for a single diff or written file. Text for the plain surfaces is masked here first,
 * because they expect masked input.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { formatBytes } from '@quorvel/ui/lib/format-bytes.ts'
import { useMemo } from 'react'
import { languageForPath } from '../../rich-content/highlight-code.ts'
import type { TranscriptItem } from './build-timeline.ts'
import { DiffDetailSurface, LineCounts } from './diff-detail-surface.tsx'
import type { PatchFile } from './read-patch.ts'
import { redactSecrets } from './redact-secrets.ts'
import { CommandDetailSurface, ToolDetailSurface } from './tool-detail-surface.tsx'
import { readImageResult, traceEventDetail, type ImageResult } from './trace-event-detail.ts'

/** Longer commands, arguments and messages are shortened for display. Results are not, because the server already shortens them. */
const DISPLAY_CLIP_CHARS = 8000

/** Path of the file in the arguments of a call. */
export function readPathFromInput(input: Record<string, unknown> | undefined): string | undefined {
  // `??` moves on to `path` only if `file_path` is null or missing. A `file_path` of another type
  // therefore gives undefined, even if `path` is a string.
  const path = input?.['file_path'] ?? input?.['path']
  return typeof path === 'string' ? path : undefined
}

/** Full content of one item: the input or result of a call, or a message. */
export function StepBody({ item }: { item: TranscriptItem }) {
  const { t } = useT('agents')
  // Depends on the values instead of `item`, because a live transcript creates new items all the time.
  const { type, input, output, content, output_truncated: isCut } = item
  // An image result is a long JSON string, so it's parsed again only if the output changes.
  const image = useMemo(() => readImageResult(output), [output])
  // The constant `seq` keeps the real one out of the dependencies. The detail that comes back
  // doesn't carry it.
  const detail = useMemo(
    () => traceEventDetail({ seq: 0, type, input, output, content }),
    [type, input, output, content],
  )
  const note = isCut ? t(($) => $.transcript.output_truncated_note) : undefined
  // Cuts before masking, so that at most 8000 characters have to be masked. A text of exactly 8000
  // stays whole, while one of 9000 loses its last 1000 and gets a line that says so.
  const clipped = (text: string) =>
    text.length > DISPLAY_CLIP_CHARS
      ? `${redactSecrets(text.slice(0, DISPLAY_CLIP_CHARS))}\n${t(($) => $.transcript.display_clipped)}`
      : redactSecrets(text)

  // Has to come before the switch: the detail of a tool result is plain text, so an image would
  // appear there as its Base64 JSON.
  if (image) return <ImageSurface image={image} note={note} />
  switch (detail.kind) {
    case 'diff':
      return <DiffDetailSurface lines={detail.lines} path={detail.path} />
    case 'patch':
      return <PatchDetailSurface files={detail.files} truncated={detail.truncated} />
    case 'file':
      return <FileWriteSurface text={detail.text} lineCount={detail.lineCount} path={detail.path} />
    case 'command':
      return <CommandDetailSurface command={clipped(detail.command)} params={detail.params && clipped(detail.params)} />
    // Handles the kind `text`: results, messages, and calls whose input is shown as JSON. Only a
    // call gets a language, taken from the path in its input.
    default:
      return (
        <ToolDetailSurface
          text={type === 'tool_result' ? redactSecrets(detail.text) : clipped(detail.text)}
          language={type === 'tool_use' ? languageForPath(readPathFromInput(input) ?? '') : undefined}
          note={note}
        />
      )
  }
}

/** Number of bytes after decoding Base64. */
function decodedBytes(base64: string): number {
  // The pattern also matches zero characters, so `exec` doesn't return null here. Trailing
  // whitespace is trimmed first, because it would separate the padding from the end.
  const padding = /=*$/.exec(base64.trimEnd())![0].length
  // Four characters hold three bytes, and each `=` stands for one byte less: "TQ==" gives 4 * 3 /
  // 4 - 2 = 1. Line breaks inside the text don't count.
  return Math.floor((base64.replaceAll(/\s/g, '').length * 3) / 4) - padding
}

function ImageSurface({ image, note }: { image: ImageResult; note: string | undefined }) {
  const { t } = useT('agents')
  const label = t(($) => $.transcript.image_result)
  return (
    <figure className="flex flex-col gap-1.5 text-caption text-muted-foreground">
      <img
        src={`data:${image.mediaType};base64,${image.base64}`}
        alt={label}
        className="max-h-96 max-w-full self-start rounded-sm border border-surface-border object-contain"
      />
      <figcaption>
        {label} · {formatBytes(decodedBytes(image.base64))}
      </figcaption>
      {note && <p>{note}</p>}
    </figure>
  )
}

function FileWriteSurface({ text, lineCount, path }: { text: string; lineCount: number; path: string }) {
  // The text isn't clipped here, however long the file is, so the masked copy is kept until the
  // text changes.
  const masked = useMemo(() => redactSecrets(text), [text])
  return (
    <div className="flex flex-col gap-1.5">
      <LineCounts added={lineCount} />
      <ToolDetailSurface text={masked} language={languageForPath(path)} />
    </div>
  )
}

const kindClass: Partial<Record<string, string>> = {
  add: 'text-success',
  delete: 'text-destructive',
  update: 'text-muted-foreground',
}

/**
 * Sections are keyed by position, so two entries for the same path don't collide. `truncated`
 * concerns the list as a whole, while each file has its own flag for its body.
 */
function PatchDetailSurface({ files, truncated }: { files: readonly PatchFile[]; truncated: boolean }) {
  const { t } = useT('agents')
  return (
    <div className="flex flex-col gap-3 divided [&>*+*]:pt-3">
      {files.map((file, index) => (
        <section key={index} className="flex flex-col gap-1.5">
          <h4 className="flex min-w-0 gap-2 font-mono text-caption font-normal">
            {file.changeKind && (
              <span className={cn('flex-none', kindClass[file.changeKind])}>{file.changeKind.toUpperCase()}</span>
            )}
            <span title={file.path} className="truncate">
              {file.path}
            </span>
            {file.movePath && (
              <span title={file.movePath} className="truncate">
                → {file.movePath}
              </span>
            )}
          </h4>
          <PatchBody file={file} />
        </section>
      ))}
      {truncated && <p className="text-caption text-muted-foreground">{t(($) => $.transcript.patch_truncated)}</p>}
    </div>
  )
}

function PatchBody({ file: { path, body, truncated } }: { file: PatchFile }) {
  const { t } = useT('agents')
  switch (body.kind) {
    case 'diff':
      return <DiffDetailSurface lines={body.lines} path={path} />
    case 'file':
      return <FileWriteSurface text={body.text} lineCount={body.lineCount} path={path} />
    // The file's flag matters only here, where there is neither a diff nor a text. It tells a body
    // that was cut off from a change that has no content.
    default:
      return (
        <p className="text-caption text-muted-foreground">
          {truncated ? t(($) => $.transcript.patch_body_truncated) : t(($) => $.transcript.patch_no_content)}
        </p>
      )
  }
}
