/** Returns a short hash for storage keys: DJB2 as an unsigned 32-bit number in base 36. */
export function hashSource(text: string): string {
  let hash = 5381
  for (let at = 0; at < text.length; at++) hash = (Math.imul(hash, 33) + text.charCodeAt(at)) | 0
  return (hash >>> 0).toString(36)
}
