const NAMED = 2

/**
 * Shortens several names to the first two and a number. Unknown names are only counted, unless there are no others: then
 * returns `allGone`, which tells that the values have been deleted.
 */
export function summarize(names: readonly (string | undefined)[], allGone = ''): string {
  const known = names.filter((name) => name !== undefined).slice(0, NAMED)
  const list = known.join(', ')
  const rest = names.length - known.length
  if (!list && allGone) return allGone
  return [list, rest > 0 && (list ? `+${rest}` : String(rest))].filter(Boolean).join(' ')
}
