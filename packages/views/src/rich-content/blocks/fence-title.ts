const TITLE = /(^|\s)title=(?:"((?:\\.|[^"\\])*)"|'((?:\\.|[^'\\])*)')/

/** The title within what a fence says after its language, as it stands in the text. */
export function parseFenceTitle(meta: string | null | undefined): string | undefined {
  const [, , double, single] = TITLE.exec(meta ?? '') ?? []
  return (double ?? single)?.replaceAll(/\\(["'\\])/g, '$1') || undefined
}

/** Every other part of `meta` stays as it is written. */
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

/** Other Markdown programs read escaped quotes differently, so they are only used where a title has quotes of both kinds. */
function quoted(title: string): string {
  const quote = title.includes('"') && !title.includes("'") ? "'" : '"'
  return quote + title.replaceAll('\\', String.raw`\\`).replaceAll(quote, `\\${quote}`) + quote
}
