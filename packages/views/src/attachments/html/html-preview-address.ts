export const HTML_PREVIEW_ADDRESS_MAX_LENGTH = 2048

/**
 * Converts the text that a user enters after a file's name to a query, a fragment or both. The name itself is removed,
 * because the user may have pasted it too.
 */
export function normalizeHtmlPreviewAddress(input: string, filename = ''): string {
  const text = input.trim()
  const start = text.search(/[?#]/)
  const address = start >= 0 ? text.slice(start) : text === '' || text === filename ? '' : `?${text}`
  return address.slice(0, HTML_PREVIEW_ADDRESS_MAX_LENGTH)
}

export function splitHtmlPreviewAddress(address: string): { query: string; fragment: string } {
  const hash = address.indexOf('#')
  return hash < 0 ? { query: address, fragment: '' } : { query: address.slice(0, hash), fragment: address.slice(hash) }
}
