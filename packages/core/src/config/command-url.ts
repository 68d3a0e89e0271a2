/**
 * An address that may stand in a command which the person pastes into a shell, or nothing. Only http(s) with a plain host,
 * port and path: whatever a shell would read as more than text is refused, and so are sign-in data, queries and fragments.
 */
export function normalizeCommandURL(address: string): string | undefined {
  const trimmed = address.trim().replace(/\/+$/, '')
  return /^https?:\/\/([\w.-]+|\[[\da-f:.]+\])(:\d{1,5})?(\/[\w.~/-]*)?$/i.test(trimmed) ? trimmed : undefined
}
