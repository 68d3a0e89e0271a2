/** What a call does. Derived from its arguments, because providers name their tools differently. */
export type CallKind = 'command' | 'write' | 'search' | 'read' | 'other'

const fieldsByKind: [CallKind, string[]][] = [
  ['command', ['command']],
  ['write', ['old_string', 'content']],
  ['search', ['query', 'pattern']],
  ['read', ['file_path', 'path']],
]

export function callKind(input: Record<string, unknown> | undefined): CallKind {
  if (!input) return 'other'
  const has = (field: string) => typeof input[field] === 'string'
  for (const [kind, fields] of fieldsByKind) if (fields.some(has) || (kind === 'write' && input['changes'])) return kind
  return 'other'
}
