export type PaletteScope = 'all' | 'commands' | 'issues' | 'people'

const prefixes: Readonly<Record<string, PaletteScope>> = { '>': 'commands', '#': 'issues', '@': 'people' }

/**
 * Splits a query into its scope, which is set by the first character, and the remaining text. Guests can't search for
 * people.
 */
export function parseScope(query: string, isGuest: boolean): { scope: PaletteScope; text: string } {
  const typed = query.trim()
  // Input methods can type full-width signs, such as "＠".
  const scope = prefixes[typed.charAt(0).normalize('NFKC')]
  return scope && !(isGuest && scope === 'people')
    ? { scope, text: typed.slice(1).trim() }
    : { scope: 'all', text: typed }
}
