/** Splits the text of an "in" list at its commas. Commas in quoted items are ignored. Quotes are kept. */
export function splitConditionValues(text: string): string[] {
  const items: string[] = []
  for (let position = 0; ;) {
    while (/\s/.test(text.charAt(position))) position += 1
    const comma = text.indexOf(',', endOfQuote(text, position))
    const item = text.slice(position, comma === -1 ? undefined : comma).trim()
    if (item) items.push(item)
    if (comma === -1) return items
    position = comma + 1
  }
}

/** Returns the position after the quoted text at `start`, or `start` itself if the quote isn't closed. */
function endOfQuote(text: string, start: number): number {
  if (text[start] !== '"') return start
  for (let position = start + 1; position < text.length; position += 1) {
    if (text[position] === '\\') position += 1
    else if (text[position] === '"') return position + 1
  }
  return start
}

/** Whether the number has the same digits as the text. Long ids would otherwise be rounded. */
const isExact = (text: string, number: number): boolean => {
  if (!Number.isFinite(number)) return false
  const digits = text.replace(/e.*$/i, '').replaceAll(/\D/g, '').replace(/^0+/, '')
  return String(number) === text || (digits.length <= 15 && (number !== 0 || digits === ''))
}

/** Parses a value as JSON if possible, so that 42 is a number and "42" a string. Any other text is a string. */
export function parseConditionValue(typed: string): unknown {
  const text = typed.trim()
  try {
    const value: unknown = JSON.parse(text)
    return typeof value === 'number' && !isExact(text, value) ? text : value
  } catch {
    return text
  }
}

/** The inverse of `parseConditionValue`. Quotes only strings that would otherwise be parsed as another value. */
export function conditionValueToText(value: unknown, inList = false): string {
  const quoted = JSON.stringify(value) ?? ''
  if (typeof value !== 'string' || value === '' || parseConditionValue(value) !== value) return quoted
  const items = inList ? splitConditionValues(value) : [value]
  return items.length === 1 && items[0] === value && !(inList && value.startsWith('"')) ? value : quoted
}
