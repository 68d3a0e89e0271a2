/** What may tell who somebody is, or what they wrote. The order counts: an address holds a host that would match later. */
const personal: [pattern: RegExp, stand: string][] = [
  [/\b[a-z][a-z\d+.-]*:\/\/[^\s"'<>)]+/gi, '[address]'],
  [/[^\s@"'<>(),;:]+@[^\s@"'<>(),;:]+\.[^\s@"'<>(),;:]+/g, '[email]'],
  [/\b(bearer|basic)\s+\S+/gi, '$1 [secret]'],
  [/\b[a-z]{2,12}_[\w-]{16,}\b|\b[\w-]{16,}\.[\w-]{16,}(\.[\w-]{16,})?/gi, '[secret]'],
  [/((?:\/home|\/Users|[A-Z]:\\Users)[/\\])[^/\\\s"']+/gi, '$1[user]'],
  [/\b\d{1,3}(\.\d{1,3}){3}\b/g, '[address]'],
  [/\+?\d[\d ()-]{8,}\d/g, '[number]'],
  // Faults of parsers quote what they were given. Names of properties have no spaces and stay.
  [/(["“«])[^"”»]*\s[^"”»]*(["”»])/g, '$1[text]$2'],
]

/** Takes personal data out of the text of an exception. */
export const redact = (text: string): string =>
  personal.reduce((clean, [pattern, stand]) => clean.replace(pattern, stand), text)
