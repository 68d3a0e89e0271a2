const NAMED = 2

/** Several names as one short text. Names that are gone only count. */
export function summarize(names: readonly (string | undefined)[], locale: string): string {
  const known = names.filter((name) => name !== undefined).slice(0, NAMED)
  const list = new Intl.ListFormat(locale, { type: 'unit', style: 'short' }).format(known)
  const rest = names.length - known.length
  return [list, rest > 0 && (list ? `+${rest}` : String(rest))].filter(Boolean).join(' ')
}
