import { isRecord } from '../lib/is-record.ts'

/** A quoted passage of an earlier comment or chat message, with a note on it. */
export interface ReplyAnnotation {
  id: string
  sourceCommentId: string
  /** The author's name as displayed when the passage was quoted. */
  sourceActorName: string
  /** The source's revision when the passage was quoted. */
  sourceRevision?: number
  quote: string
  /** The quote's offset in the source's visible text. */
  start: number
  /** The text before and after the quote, to find it again. See `locateReplyAnnotation`. */
  prefix: string
  suffix: string
  note: string
}

/** The annotation whose note is being written. */
export interface PendingAnnotation {
  annotation: ReplyAnnotation
  /** Whether the draft already contains the annotation, and its note is being edited. */
  existing: boolean
}

export const MAX_ANNOTATION_QUOTE_LENGTH = 4000
export const MAX_ANNOTATIONS = 20

/** Shared by all drafts without annotations, so that an empty list never causes a rerender. */
export const noAnnotations: readonly ReplyAnnotation[] = []

const isText = (value: unknown): value is string => typeof value === 'string'
const isFilled = (value: unknown): value is string => isText(value) && value.trim() !== ''

function isAnnotation(value: unknown): value is ReplyAnnotation {
  if (!isRecord(value)) return false
  const { sourceRevision, quote, note, start } = value
  return (
    ['id', 'sourceCommentId', 'sourceActorName', 'prefix', 'suffix'].every((field) => isText(value[field])) &&
    isFilled(quote) &&
    quote.length <= MAX_ANNOTATION_QUOTE_LENGTH &&
    isFilled(note) &&
    Number.isInteger(start) &&
    (start as number) >= 0 &&
    (sourceRevision === undefined || Number.isInteger(sourceRevision))
  )
}

export function normalizeReplyAnnotations(value: unknown): readonly ReplyAnnotation[] {
  const valid = Array.isArray(value) ? value.filter(isAnnotation).slice(0, MAX_ANNOTATIONS) : []
  return valid.length > 0 ? valid : noAnnotations
}

export const normalizePendingAnnotation = (value: unknown): PendingAnnotation | undefined =>
  isRecord(value) && typeof value['existing'] === 'boolean' && isAnnotation(value['annotation'])
    ? { annotation: value['annotation'], existing: value['existing'] }
    : undefined

const ANNOTATION_FIELDS: readonly (keyof ReplyAnnotation)[] = [
  'id',
  'sourceCommentId',
  'sourceActorName',
  'sourceRevision',
  'quote',
  'start',
  'prefix',
  'suffix',
  'note',
]

export const samePendingAnnotation = (one?: PendingAnnotation, other?: PendingAnnotation): boolean =>
  one === other ||
  (one !== undefined &&
    other !== undefined &&
    one.existing === other.existing &&
    ANNOTATION_FIELDS.every((field) => one.annotation[field] === other.annotation[field]))

/** The annotations in sending order, including the one whose note is being written. */
export function annotationsWithPending(
  annotations: readonly ReplyAnnotation[],
  pending: ReplyAnnotation | undefined,
): readonly ReplyAnnotation[] {
  if (!pending) return annotations
  return annotations.some(({ id }) => id === pending.id)
    ? annotations.map((annotation) => (annotation.id === pending.id ? pending : annotation))
    : [...annotations, pending]
}

/** Whether there is anything to send: text or a note. A quote alone isn't enough. */
export const hasReplyIntent = (content: string, annotations: readonly Pick<ReplyAnnotation, 'note'>[]): boolean =>
  isFilled(content) || annotations.some(({ note }) => isFilled(note))

const TAB_WIDTH = 4

function indentColumns(indent: string): number {
  let columns = 0
  for (const character of indent) columns += character === '\t' ? TAB_WIDTH - (columns % TAB_WIDTH) : 1
  return columns
}

/**
 * Escapes one quoted line, so that Markdown renders it as plain text. The server finds mentions in the raw Markdown,
 * even in quotes and code, so without this a quoted mention would notify people again.
 */
export const quoteText = (line: string): string =>
  line
    .replace(/[&<>\\`*_[\]{}()#!|~:$+.=-]/g, (sign) => (sign === '&' ? '&amp;' : `&#${sign.charCodeAt(0)};`))
    .replace(/^[ \t]+/, (indent) => '&nbsp;'.repeat(indentColumns(indent)))

const paragraphs = (...parts: string[]) => parts.filter((part) => part !== '').join('\n\n')

const COMMAND = /^\/note(?=\s|$)/i

/**
 * The Markdown to send: each quote with its note, then the text. A `/note` command stays first, where the server
 * expects it.
 */
export function composeAnnotatedReply(
  content: string,
  annotations: readonly Pick<ReplyAnnotation, 'quote' | 'note'>[],
): string {
  const text = content.trim()
  const blocks = annotations
    .filter(({ note }) => isFilled(note))
    .map(({ quote, note }) => {
      const lines = quote.split(/\r?\n/).map((line) => `> ${quoteText(line)}`)
      return paragraphs(lines.join('\n'), note.trim())
    })
  if (blocks.length === 0) return text
  const [command = ''] = COMMAND.exec(text) ?? []
  const rest = text.slice(command.length).trim()
  return paragraphs(command, blocks.join('\n\n&nbsp;\n\n'), ...(rest ? ['---', rest] : []))
}

/** The quote's offset in the source's current text. Undefined if the passage has changed or occurs more than once. */
export function locateReplyAnnotation(
  text: string,
  { quote, prefix, suffix }: Pick<ReplyAnnotation, 'quote' | 'prefix' | 'suffix'>,
): number | undefined {
  let found: number | undefined
  for (let at = text.indexOf(quote); at !== -1; at = text.indexOf(quote, at + 1)) {
    const isSame = text.slice(0, at).endsWith(prefix) && text.startsWith(suffix, at + quote.length)
    if (!isSame) continue
    if (found !== undefined) return undefined
    found = at
  }
  return found
}
