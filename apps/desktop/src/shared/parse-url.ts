/** The address, or nothing when the text is none. */
export function parseUrl(value: unknown): URL | undefined {
  if (typeof value !== 'string' || !URL.canParse(value)) return undefined
  return new URL(value)
}
