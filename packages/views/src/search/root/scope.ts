export type PaletteScope = 'all' | 'commands' | 'issues' | 'people'

const prefixes: Readonly<Record<string, PaletteScope>> = { '>': 'commands', '#': 'issues', '@': 'people' }

/** Splits a query into its scope, which is set by the first character, and the remaining text. */
export function parseScope(query: string): { scope: PaletteScope; text: string } {
  const typed = query.trim()
  const scope = prefixes[typed.charAt(0)]
  return scope ? { scope, text: typed.slice(1).trim() } : { scope: 'all', text: typed }
}
