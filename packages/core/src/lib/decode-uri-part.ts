/** Undefined for a text with invalid percent escapes, for which `decodeURIComponent` throws. */
export function decodeUriPart(text: string): string | undefined {
  try {
    return decodeURIComponent(text)
  } catch {
    return undefined
  }
}
