/*
 * Turns a transcript event into a tagged detail for display, and finds images in tool results.
 * Results and messages become text. The input of a call is tried as a patch, then as a change to
 * one file, then as a command, and ends up as indented JSON if nothing fits. Details of calls are
 * cached by the identity of the input, so an input that is changed in place keeps its old detail.
 */
import { isRecord } from '@quorvel/core/lib/is-record.ts'
import type { TranscriptItem } from './build-timeline.ts'
import { collapseDiffContext, diffTraceLines, type DiffLine } from './diff-trace-lines.ts'
import { readPatchChanges, toLines, type PatchFile } from './read-patch.ts'
import { readCommandInput, type TraceCommand } from './trace-command.ts'
import { traceEventKind, unwrapToolOutput } from './trace-event-text.ts'

/** Details of an event, ready for display. */
export type TraceDetail =
  | { kind: 'text'; text: string }
  | { kind: 'patch'; files: PatchFile[]; truncated: boolean }
  | { kind: 'diff'; path: string; lines: DiffLine[] }
  | { kind: 'file'; path: string; text: string; lineCount: number }
  | ({ kind: 'command' } & TraceCommand)

export type FileMutation =
  | { mode: 'replace'; path: string; before: string[]; after: string[] }
  | { mode: 'write'; path: string; content: string }

/** Reads a call that edits or writes one file. */
export function readFileMutation(input: Record<string, unknown>): FileMutation | undefined {
  const { old_string: before, new_string: after, content } = input
  // Takes the first string, so `path` still counts if `file_path` has another type.
  const path = [input['file_path'], input['path']].find((value) => typeof value === 'string')
  if (path === undefined) return undefined
  // Checks the type, not the length: an empty `old_string` or `new_string` is still a replacement.
  // If `content` is present too, the replacement wins.
  if (typeof before === 'string' && typeof after === 'string')
    return { mode: 'replace', path, before: toLines(before), after: toLines(after) }
  return typeof content === 'string' ? { mode: 'write', path, content } : undefined
}

function readCallDetail(input: Record<string, unknown>): TraceDetail {
  const files = readPatchChanges(input)
  if (files) return { kind: 'patch', files, truncated: input['truncated'] === true }
  const mutation = readFileMutation(input)
  if (mutation?.mode === 'replace') {
    const { path, before, after } = mutation
    return { kind: 'diff', path, lines: collapseDiffContext(diffTraceLines(before, after)) }
  }
  if (mutation) {
    const { path, content } = mutation
    return { kind: 'file', path, text: content, lineCount: toLines(content).length }
  }
  // Also reached by an input with a path but no usable change. An input that has both a file
  // change and a command is shown as the change.
  const command = readCommandInput(input)
  return command ? { kind: 'command', ...command } : { kind: 'text', text: JSON.stringify(input, null, 2) }
}

/** Cached by input, because a live transcript renders several times a second and a diff takes long. */
const callDetails = new WeakMap<object, TraceDetail>()

export function traceEventDetail(event: TranscriptItem): TraceDetail {
  const { content = '', input, output = '' } = event
  const kind = traceEventKind(event)
  if (kind === 'tool_result') return { kind: 'text', text: unwrapToolOutput(output) }
  if (kind !== 'tool_use') return { kind: 'text', text: content }
  // Must come before the cache, because a WeakMap accepts no undefined key.
  if (!input) return { kind: 'text', text: '' }
  const known = callDetails.get(input)
  if (known) return known
  const detail = readCallDetail(input)
  callDetails.set(input, detail)
  return detail
}

export interface ImageResult {
  mediaType: string
  base64: string
}

/**
 * The result of an image tool contains the words "image" and "base64" within this length. Checking this first avoids
 * parsing long results of other tools.
 */
const MARKER_PREFIX_LENGTH = 200

/** The image in the result of a tool, if there is one. */
export function readImageResult(output: string | undefined): ImageResult | undefined {
  const prefix = output?.slice(0, MARKER_PREFIX_LENGTH)
  // Only a cheap hint. Text that passes must still parse and have the right structure.
  if (!output || !prefix?.includes('"image"') || !prefix.includes('"base64"')) return undefined
  let parsed: unknown
  try {
    parsed = JSON.parse(output)
  } catch {
    // JSON that was cut off ends here too, and is then treated as ordinary text.
    return undefined
  }
  for (const block of Array.isArray(parsed) ? parsed : [parsed]) {
    // Gives false for other blocks, which the next check skips.
    const source: unknown = isRecord(block) && block['type'] === 'image' && block['source']
    if (!isRecord(source)) continue
    const { data, media_type: mediaType } = source
    // The first image with data wins, and later ones are ignored. Without a media type, PNG is
    // assumed.
    if (typeof data === 'string' && data !== '')
      return { mediaType: typeof mediaType === 'string' ? mediaType : 'image/png', base64: data }
  }
  return undefined
}
