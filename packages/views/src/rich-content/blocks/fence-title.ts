const TITLE = /(^|\s)title=(?:"((?:\\.|[^"\\])*)"|'((?:\\.|[^'\\])*)')/

/** Returns the title from the text after a fence's language. */
export function parseFenceTitle(meta: string | null | undefined): string | undefined {
  const [, , double, single] = TITLE.exec(meta ?? '') ?? []
  return (double ?? single)?.replaceAll(/\\(["'\\])/g, '$1') || undefined
}

/** Sets the title in the text after a fence's language. All other parts stay unchanged. */
export function withFenceTitle(meta: string | null | undefined, title: string): string | null {
  const clean = title.replaceAll('`', '').replaceAll(/\s+/g, ' ').trim()
  const attribute = clean && `title=${quoted(clean)}`
  const old = TITLE.exec(meta ?? '')
  if (old)
    return (
      (meta!.slice(0, old.index) + (attribute && old[1] + attribute) + meta!.slice(old.index + old[0].length)).trim() ||
      null
    )
  return [meta, attribute].filter(Boolean).join(' ').trim() || null
}

/** Uses escaped quotes only if the title contains both kinds of quotes, because other Markdown parsers treat them differently. */
function quoted(title: string): string {
  const quote = title.includes('"') && !title.includes("'") ? "'" : '"'
  return quote + title.replaceAll('\\', String.raw`\\`).replaceAll(quote, `\\${quote}`) + quote
}
