/** Returns undefined instead of throwing when the value isn't a valid URL. */
export function parseUrl(value: unknown): URL | undefined {
  if (typeof value !== 'string' || !URL.canParse(value)) return undefined
  return new URL(value)
}
