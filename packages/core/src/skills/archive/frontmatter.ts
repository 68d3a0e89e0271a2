import { parse, parseDocument } from 'yaml'
import { wordsIn } from '../../lib/words-in.ts'

/** The values in the frontmatter of a SKILL.md, as strings. */
export type Frontmatter = ReadonlyMap<string, string>

const frontmatterBlock = /^---[ \t]*\r?\n(?:([\s\S]*?)\r?\n)??---[ \t]*(?:\r?\n|$)/

function splitFrontmatter(text: string): { yaml: string | undefined; body: string } {
  const [block, yaml = ''] = frontmatterBlock.exec(text) ?? []
  return block === undefined ? { yaml: undefined, body: text } : { yaml, body: text.slice(block.length) }
}

/** The text without frontmatter, which is never rendered. */
export const bodyOfMarkdown = (text: string): string => splitFrontmatter(text).body

const textOf = (value: unknown): string => (typeof value === 'string' ? value : JSON.stringify(value))

export function parseFrontmatter(text: string): { frontmatter: Frontmatter | undefined; body: string } {
  const { yaml, body } = splitFrontmatter(text)
  if (yaml === undefined) return { frontmatter: undefined, body }
  try {
    const values: unknown = parse(yaml, { logLevel: 'error' })
    if (typeof values !== 'object' || values === null || Array.isArray(values)) return { frontmatter: undefined, body }
    const entries = Object.entries(values).flatMap(([key, value]): [string, string][] =>
      value === null || value === undefined ? [] : [[key, textOf(value)]],
    )
    return { frontmatter: entries.length > 0 ? new Map(entries) : undefined, body }
  } catch {
    // Invalid YAML, or a value that contains itself.
    return { frontmatter: undefined, body }
  }
}

/**
 * Returns the Markdown to show to people. Agents also read the frontmatter, so it is added as a code block. It is left out if it only
 * contains the name and description in `shown`, because the page already shows those.
 */
export function readableMarkdown(text: string, shown: SkillHead): string {
  const { yaml, body } = splitFrontmatter(text)
  if (!yaml) return body
  const { name, description } = readSkillHead(text)
  const isShown =
    ['', shown.name].includes(name) &&
    ['', shown.description].includes(description) &&
    wordsIn(yaml) === wordsIn(`${name && 'name'} ${name} ${description && 'description'} ${description}`)
  return isShown ? body : `${body}\n\n~~~~~~~~yaml\n${yaml}\n~~~~~~~~`
}

export interface SkillHead {
  /** Empty if the file has none. */
  name: string
  description: string
}

export function readSkillHead(text: string): SkillHead {
  const { frontmatter } = parseFrontmatter(text)
  return { name: frontmatter?.get('name')?.trim() ?? '', description: frontmatter?.get('description')?.trim() ?? '' }
}

/** Whether parsed YAML has only string keys and no aliases. All YAML parsers then read the names in the same way. */
function isPlainTree(value: unknown, seen: Set<object>): boolean {
  if (typeof value !== 'object' || value === null) return true
  if (seen.has(value)) return false
  seen.add(value)
  if (value instanceof Map)
    return [...value].every(([key, inner]) => typeof key === 'string' && isPlainTree(inner, seen))
  return !Array.isArray(value) || value.every((inner) => isPlainTree(inner, seen))
}

/**
 * The name that the server will give to an uploaded skill. It is used to find the skill if the upload's response is
 * lost. Undefined if the server may read another name: it uses YAML 1.1, in which a plain "yes" isn't a string.
 */
export function skillImportReconciliationName(text: string, fallback: string): string | undefined {
  const { yaml } = splitFrontmatter(text)
  if (yaml === undefined) return text.startsWith('---') ? undefined : fallback
  try {
    const document = parseDocument(yaml, { version: '1.1', logLevel: 'error' })
    if (document.errors.length > 0) return undefined
    const values: unknown = document.toJS({ mapAsMap: true })
    if (!(values instanceof Map) || !isPlainTree(values, new Set())) return undefined
    const name: unknown = values.get('name')
    if (name === null || name === undefined) return fallback
    if (typeof name !== 'string') return undefined
    // Not `trim`, because that also removes a byte order mark.
    return name.replaceAll(/^\p{White_Space}+|\p{White_Space}+$/gu, '') || fallback
  } catch {
    return undefined
  }
}
