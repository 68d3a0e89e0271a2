/**
 * Patterns of personal data. Their order matters: an email address contains a host name, which a later pattern would
 * match.
 */
const personal: [pattern: RegExp, stand: string][] = [
  [/\b[a-z][a-z\d+.-]*:\/\/[^\s"'<>)]+/gi, '[address]'],
  [/[^\s@"'<>(),;:]+@[^\s@"'<>(),;:]+\.[^\s@"'<>(),;:]+/g, '[email]'],
  [/\b(bearer|basic)\s+\S+/gi, '$1 [secret]'],
  [/\b[a-z]{2,12}_[\w-]{16,}\b|\b[\w-]{16,}\.[\w-]{16,}(\.[\w-]{16,})?/gi, '[secret]'],
  [/((?:\/home|\/Users|[A-Z]:\\Users)[/\\])[^/\\\s"']+/gi, '$1[user]'],
  [/\b\d{1,3}(\.\d{1,3}){3}\b/g, '[address]'],
  [/\+?\d[\d ()-]{8,}\d/g, '[number]'],
  // Parser errors quote their input. Quoted text without spaces is usually a property name and is kept.
  [/(["“«])[^"”»]*\s[^"”»]*(["”»])/g, '$1[text]$2'],
]

/** Removes personal data from an exception's message. */
export const redact = (text: string): string =>
  personal.reduce((clean, [pattern, stand]) => clean.replace(pattern, stand), text)
