import type { Fields } from './devtools.ts'

/** Converts a logged value to text. For objects and arrays, the protocol provides only the first few entries. */
export function consoleText({ type, subtype, value, description, preview }: Fields): string {
  const isList = subtype === 'array'
  if (!preview || (subtype && !isList)) return String(description ?? (type === 'undefined' ? type : value))
  const entries = (preview.properties as Fields[]).map((entry) =>
    isList ? entry['value'] : `${entry['name']}: ${entry['value']}`,
  )
  if (preview.overflow) entries.push('…')
  return isList ? `[${entries.join(', ')}]` : `{${entries.join(', ')}}`
}
