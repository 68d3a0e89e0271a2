/**
 * A URL that is safe in a command which the person pastes into a shell, or undefined. Allows only http(s) with a plain
 * host, port and path. Characters with a special meaning in shells are refused, and so are credentials, queries and
 * fragments.
 */
export function normalizeCommandURL(address: string): string | undefined {
  const trimmed = address.trim().replace(/\/+$/, '')
  return /^https?:\/\/([\w.-]+|\[[\da-f:.]+\])(:\d{1,5})?(\/[\w.~/-]*)?$/i.test(trimmed) ? trimmed : undefined
}
