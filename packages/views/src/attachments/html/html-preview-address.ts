export const HTML_PREVIEW_ADDRESS_MAX_LENGTH = 2048

/**
 * The address that a person means who types into the bar behind a file's name: a query, a fragment, both or nothing. The name itself is
 * no part of it, but may have been pasted along.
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
