/**
 * Patterns of personal data. Their order matters: an email address contains a host name, which a later pattern would
 * match. The patterns that begin with a lookbehind match only from the start of a word. Trying each of its characters
 * would take seconds for a message that contains a whole file.
 */
const personal: [pattern: RegExp, replacement: string][] = [
  [/(?<![a-z\d+.-])[a-z\d+.-]+:\/\/[^\s"'<>)]+/gi, '[address]'],
  [/(?<![^\s@"'<>(),;:])[^\s@"'<>(),;:]+@[^\s@"'<>(),;:]+\.[^\s@"'<>(),;:]+/g, '[email]'],
  [/\b(bearer|basic)\s+\S+/gi, '$1 [secret]'],
  [/\b[a-z]{2,12}_[\w-]{16,}\b|(?<![\w-])[\w-]{16,}\.[\w-]{16,}(\.[\w-]{16,})?/gi, '[secret]'],
  [/((?:\/home|\/Users|[A-Z]:\\Users)[/\\])[^/\\\s"']+/gi, '$1[user]'],
  [/\b\d{1,3}(\.\d{1,3}){3}\b/g, '[address]'],
  [/\+?\d[\d ()-]{8,}\d/g, '[number]'],
  // Parser errors quote their input. Quoted text without spaces is usually a property name and is kept.
  [/(["“«])[^"”»\s]*\s[^"”»]*(["”»])/g, '$1[text]$2'],
]

/** Removes personal data from an exception's message. */
export const redact = (text: string): string =>
  personal.reduce((clean, [pattern, replacement]) => clean.replace(pattern, replacement), text)
