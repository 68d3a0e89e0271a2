/*
 * Parses the text of structured files into plain values and turns those values into short texts
 * for display. All three formats go through `parseStructured`, which reports failures as a result
 * with a message instead of an exception. The helpers below it split values into containers and
 * primitives, and `previewOf` combines them into a single line.
 */
import type { StructuredFormat } from '@quorvel/core/attachments/preview-kind.ts'
import { messageOf } from '@quorvel/core/lib/message-of.ts'
import { parseAllDocuments } from 'yaml'

/** A JSON value. Integers that are too large for a number are stored as bigints. */
export type StructuredValue =
  | string
  | number
  | bigint
  | boolean
  | null
  | readonly StructuredValue[]
  | { readonly [key: string]: StructuredValue }

export type StructuredContainer = Exclude<StructuredValue, string | number | bigint | boolean | null>
export type StructuredPrimitive = Exclude<StructuredValue, StructuredContainer>

export type StructuredParseResult = { ok: true; value: StructuredValue } | { ok: false; message: string }

/**
 * A reviver for `JSON.parse` that keeps large integers, such as long ids, as bigints. Otherwise they would be rounded.
 */
function keepWholeNumbers(_key: string, value: unknown, context?: { source?: string }): unknown {
  // An engine that passes no source text to revivers leaves `context` without it. The number then
  // stays as `JSON.parse` rounded it.
  const source = context?.source
  // Only plain digits qualify: 9007199254740993 would be rounded to 9007199254740992, so it
  // becomes a bigint. 1e400 is unsafe too, but `BigInt` would throw on its exponent, so it stays
  // Infinity.
  const isRounded = typeof value === 'number' && !Number.isSafeInteger(value) && source && /^-?\d+$/.test(source)
  return isRounded ? BigInt(source) : value
}

const parseJson = (text: string) => JSON.parse(text, keepWholeNumbers) as StructuredValue

function parseJsonLines(text: string): StructuredParseResult {
  const value: StructuredValue[] = []
  for (const [index, line] of text.split(/\r\n|\n|\r/).entries()) {
    // Blank lines are skipped but still counted, so that the line number in an error matches the
    // file.
    if (line.trim() === '') continue
    try {
      value.push(parseJson(line))
    } catch (error) {
      return { ok: false, message: `Line ${index + 1}: ${messageOf(error)}` }
    }
  }
  return { ok: true, value }
}

function parseYaml(text: string): StructuredParseResult {
  const values: StructuredValue[] = []
  // With `intAsBigInt`, small integers also become bigints, unlike in JSON.
  for (const document of parseAllDocuments(text, { intAsBigInt: true })) {
    const [error] = document.errors
    if (error) return { ok: false, message: error.message }
    values.push(document.toJS() as StructuredValue)
  }
  // A single document is returned as it is, several as an array, and a file without documents as
  // null.
  return { ok: true, value: values.length > 1 ? values : (values[0] ?? null) }
}

/** Parses a JSON, JSON Lines or YAML file. Never throws. */
export function parseStructured(text: string, format: StructuredFormat): StructuredParseResult {
  try {
    if (format === 'jsonl') return parseJsonLines(text)
    return format === 'yaml' ? parseYaml(text) : { ok: true, value: parseJson(text) }
  } catch (error) {
    return { ok: false, message: messageOf(error) }
  }
}

export const isContainer = (value: StructuredValue): value is StructuredContainer =>
  typeof value === 'object' && value !== null
export const isList = (value: StructuredValue): value is readonly StructuredValue[] => Array.isArray(value)

export const entriesOf = (value: StructuredContainer): (readonly [key: string, item: StructuredValue])[] =>
  isList(value) ? value.map((item, index) => [String(index), item] as const) : Object.entries(value)

/** Returns an object's key for display. It is quoted unless it is a simple word. */
export const formatKey = (key: string): string =>
  /^[\p{L}_$][\p{L}\p{N}_$.-]*$/u.test(key) ? key : JSON.stringify(key)

export const primitiveText = (value: StructuredPrimitive): string =>
  typeof value === 'string' ? JSON.stringify(value) : String(value)

const PREVIEW_BUDGET = 100

/** Returns a one-line preview of a collapsed object or array. */
export function previewOf(value: StructuredContainer): string {
  const parts: string[] = []
  let used = 0
  let isCut = false
  for (const [key, item] of entriesOf(value)) {
    const shown = isContainer(item) ? (isList(item) ? '[…]' : '{…}') : primitiveText(item)
    const part = isList(value) ? shown : `${formatKey(key)}: ${shown}`
    // The first part is kept whatever its length, so the preview never consists of the ellipsis
    // alone. The 2 added for each part stands for the separator: after a part of 60 characters,
    // `used` is 62, so a part of 38 still fits and one of 39 is cut.
    isCut = parts.length > 0 && used + part.length > PREVIEW_BUDGET
    if (isCut) break
    parts.push(part)
    used += part.length + 2
  }
  const body = parts.join(', ') + (isCut ? ', …' : '')
  return isList(value) ? `[${body}]` : `{ ${body} }`
}
