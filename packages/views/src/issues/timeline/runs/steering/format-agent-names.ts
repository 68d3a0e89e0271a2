const han = /\p{Script=Han}/u

/** Joins names as the language does. Chinese joins them without spaces, which Latin names need around them. */
export function formatAgentNames(locale: string, names: readonly string[]): string {
  const parts = new Intl.ListFormat(locale, { type: 'conjunction' }).formatToParts(names)
  if (!locale.startsWith('zh')) return parts.map(({ value }) => value).join('')
  return parts
    .map(({ type, value }, at) => {
      if (type !== 'literal' || !han.test(value)) return value
      const [before, after] = [parts[at - 1]?.value.at(-1), parts[at + 1]?.value[0]]
      return `${before && !han.test(before) ? ' ' : ''}${value.trim()}${after && !han.test(after) ? ' ' : ''}`
    })
    .join('')
}
