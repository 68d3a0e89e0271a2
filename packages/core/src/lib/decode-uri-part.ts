/**
 * Decodes the percent escapes in a part of a URL. Returns undefined if they are invalid, where `decodeURIComponent`
 * would throw.
 */
export function decodeUriPart(text: string): string | undefined {
  try {
    return decodeURIComponent(text)
  } catch {
    return undefined
  }
}
