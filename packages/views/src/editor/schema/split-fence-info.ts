import type { CodeBlockAttributes } from './attributes.ts'

/** The language of a code block, and what else its fence says. */
export function splitFenceInfo(info: string): CodeBlockAttributes {
  const [, language = null, meta = null] = /^\s*(\S+)(?:\s+(\S.*?))?\s*$/s.exec(info) ?? []
  return { language, meta }
}
