import type { CodeBlockAttributes } from './attributes.ts'

/** Splits the text after a fence into the language and the rest. */
export function splitFenceInfo(info: string): CodeBlockAttributes {
  const [, language = null, meta = null] = /^\s*(\S+)(?:\s+(\S.*?))?\s*$/s.exec(info) ?? []
  return { language, meta }
}
