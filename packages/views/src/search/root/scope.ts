export type PaletteScope = 'all' | 'commands' | 'issues' | 'people'

const prefixes: Readonly<Record<string, PaletteScope>> = { '>': 'commands', '#': 'issues', '@': 'people' }

/** What the first character of the root's text narrows the search to, and the text that is left. */
export function parseScope(query: string): { scope: PaletteScope; text: string } {
  const typed = query.trim()
  const scope = prefixes[typed.charAt(0)]
  return scope ? { scope, text: typed.slice(1).trim() } : { scope: 'all', text: typed }
}
