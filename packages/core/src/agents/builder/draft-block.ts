/** The assistant's proposal. Its fields are validated one by one when it is merged into the draft. */
export interface BuilderDraftPayload {
  name?: unknown
  description?: unknown
  instructions?: unknown
  conversation_starters?: unknown
  model?: unknown
  skill_ids?: unknown
  permission_scope?: unknown
  member_ids?: unknown
}

const OPEN = '<agent_draft>'
const CLOSE = '</agent_draft>'
const BLOCK_RE = /<agent_draft>([\s\S]*?)<\/agent_draft>/

const escapes: Record<string, string> = { '\n': '\\n', '\r': '\\r', '\t': '\\t' }

/** Models often write raw line breaks inside JSON strings, which JSON forbids. */
export function escapeJsonStringControlCharacters(value: string): string {
  let [isInText, isEscaped] = [false, false]
  let written = ''
  for (const character of value) {
    written += isInText && !isEscaped ? (escapes[character] ?? character) : character
    if (isEscaped) isEscaped = false
    else if (character === '"') isInText = !isInText
    else isEscaped = isInText && character === '\\'
  }
  return written
}

function readPayload(json: string): BuilderDraftPayload | null {
  try {
    const value: unknown = JSON.parse(json)
    return typeof value === 'object' && !Array.isArray(value) ? value : null
  } catch {
    return null
  }
}

/**
 * Parses the proposal in an assistant's message. An unclosed block is only parsed once the response is complete
 * (`completed`), because the rest may still be streaming.
 */
export function parseBuilderDraft(
  content: string,
  { completed = false }: { completed?: boolean } = {},
): BuilderDraftPayload | null {
  const inside = BLOCK_RE.exec(content)?.[1]
  if (inside) return readPayload(inside) ?? readPayload(escapeJsonStringControlCharacters(inside))
  if (!completed || content.includes(CLOSE)) return null
  const [, rest, ...others] = content.split(OPEN)
  return rest && others.length === 0 ? readPayload(escapeJsonStringControlCharacters(rest)) : null
}

/** The message without its proposal, also while the proposal is still streaming. */
export const stripBuilderDraft = (content: string): string =>
  content
    .replaceAll(new RegExp(BLOCK_RE, 'g'), '')
    .replace(/<agent_draft>[\s\S]*$/, '')
    .trim()
