const NAMED = 2

/** Shortens several names to the first two and a number. Unknown names are only counted. */
export function summarize(names: readonly (string | undefined)[]): string {
  const known = names.filter((name) => name !== undefined).slice(0, NAMED)
  const list = known.join(', ')
  const rest = names.length - known.length
  return [list, rest > 0 && (list ? `+${rest}` : String(rest))].filter(Boolean).join(' ')
}
