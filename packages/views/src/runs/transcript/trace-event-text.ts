import { isRecord } from '@quorvel/core/lib/is-record.ts'
import type { TranscriptItem } from './build-timeline.ts'
import { readPatchSummary, shortenTracePath, type PatchSummaryLabels } from './read-patch.ts'
import { stripShellWrapper } from './trace-command.ts'

export interface TraceLabels extends PatchSummaryLabels {
  /** Prepares a text for display, for example by replacing issue ids. */
  formatText?: (text: string) => string
}

const LONGEST_ARGUMENT = 120
const LONGEST_SUMMARY = 200

const distinctKinds = ['thinking', 'tool_use', 'tool_result'] as const

export const traceEventKind = ({ type }: TranscriptItem): (typeof distinctKinds)[number] | 'other' =>
  distinctKinds.find((kind) => kind === type) ?? 'other'

/** Shortens a text and adds "…". Never splits a surrogate pair. */
export const clip = (text: string, max: number): string =>
  text.length <= max ? text : `${text.slice(0, max - 1).replace(/[\uD800-\uDBFF]$/, '')}…`

/** The first line that isn't blank. */
export const firstLine = (text: string): string => /\S.*/.exec(text)?.[0].trimEnd() ?? ''

export const collapseWhitespace = (text: string): string => text.replaceAll(/\s+/g, ' ').trim()

/** Matches results in JSON: a list of text blocks, or the output of a command with metadata. */
const wrapped = /^\s*(?:\[\s*\{\s*"(?:type|text)"|\{\s*"(?:output|metadata)")/

/** Extracts the plain text from a result in JSON. */
export function unwrapToolOutput(output: string): string {
  if (!wrapped.test(output)) return output
  let parsed: unknown
  try {
    parsed = JSON.parse(output)
  } catch {
    // The server shortens long results, which can leave invalid JSON. Show such a result as it is.
    return output
  }
  if (Array.isArray(parsed)) {
    const texts = parsed.map((block: unknown) => isRecord(block) && block['type'] === 'text' && block['text'])
    return texts.every((text) => typeof text === 'string') ? texts.join('\n') : output
  }
  if (!isRecord(parsed)) return output
  const { output: inner, metadata, ...others } = parsed
  return typeof inner === 'string' && isRecord(metadata) && Object.keys(others).length === 0 ? inner : output
}

const fixedLabels: Partial<Record<string, string>> = { text: 'Agent', thinking: 'Thinking', error: 'Error' }

/** Label of an event in copied text, which is always in English. */
export function traceEventLabel({ type, tool }: TranscriptItem): string {
  if (type === 'tool_use') return tool || 'Tool'
  if (type === 'tool_result') return tool || 'Result'
  return (Object.hasOwn(fixedLabels, type ?? '') && fixedLabels[type]) || type || 'Event'
}

/** The most important argument of a call on one line. */
export function traceToolArgSummary(input: Record<string, unknown> | undefined, labels: TraceLabels = {}): string {
  if (!input) return ''
  const { formatText = (text) => text } = labels
  const read = (name: string) => (typeof input[name] === 'string' ? collapseWhitespace(formatText(input[name])) : '')
  return (
    read('query') ||
    readPatchSummary(input, labels) ||
    shortenTracePath(read('file_path')) ||
    shortenTracePath(read('path')) ||
    read('pattern') ||
    read('description') ||
    clip(stripShellWrapper(read('command') || read('cmd')), LONGEST_ARGUMENT) ||
    clip(read('prompt'), LONGEST_ARGUMENT) ||
    read('skill') ||
    Object.keys(input)
      .map(read)
      .find((text) => text !== '' && text.length < LONGEST_ARGUMENT) ||
    ''
  )
}

/** Summary of an event on one line. */
export function traceEventSummary(event: TranscriptItem, labels: TraceLabels = {}): string {
  const { content, input, output = '' } = event
  switch (traceEventKind(event)) {
    case 'thinking':
      return clip(firstLine(content ?? ''), LONGEST_SUMMARY)
    case 'tool_use':
      return traceToolArgSummary(input, labels)
    case 'tool_result': {
      const text = unwrapToolOutput(output)
      return clip(collapseWhitespace(labels.formatText?.(text) ?? text), LONGEST_SUMMARY)
    }
    default:
      return firstLine(content || output)
  }
}

function copiedBody(event: TranscriptItem): string {
  const { content = '', input, output = '' } = event
  const kind = traceEventKind(event)
  if (kind === 'tool_use') return input ? JSON.stringify(input, null, 2) : ''
  return kind === 'tool_result' ? unwrapToolOutput(output) : content
}

/** The whole event as text. Callers must mask secrets before copying it. */
export function traceEventCopyText(event: TranscriptItem): string {
  const time = Date.parse(event.created_at ?? '')
  const prefix = Number.isNaN(time) ? '' : `[${new Date(time).toISOString()}] `
  const body = copiedBody(event)
  return `${prefix}[${traceEventLabel(event)}]${body && ` ${body}`}`
}
