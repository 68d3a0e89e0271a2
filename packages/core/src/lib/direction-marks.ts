/** Characters that change the reading direction of the text after them. */
export const directionMarks = /[\u202A-\u202E\u2066-\u2069]/g
/** The same characters in JSON, which may contain them as they are or escaped. */
const marksInJson = /[\u202A-\u202E\u2066-\u2069]|\\u20(?:2[a-e]|6[6-9])/i

/**
 * Removes characters that change the reading direction from a title, or from the name of a file or person. They can show the program
 * "invoicefdp.exe" as "invoiceexe.pdf", and turn around the text after a name.
 */
export const withoutDirectionMarks = (name: string): string => name.replace(directionMarks, '')

/** Right-to-left letters and direction marks, which can change the order of the words around them. */
const turning =
  /[\u0590-\u08FF\u200F\u202A-\u202E\u2066-\u2069\uFB1D-\uFDFF\uFE70-\uFEFC\u{10800}-\u{10FFF}\u{1E800}-\u{1EFFF}]/u

/** Keeps a name or title that is put into a sentence from changing the order of the words around it. */
export const isolateDirection = (text: string): string =>
  turning.test(text) ? `\u2068${withoutDirectionMarks(text)}\u2069` : text

const isName = (key: string, value: unknown): value is string =>
  typeof value === 'string' && (key.endsWith('name') || key.endsWith('title'))

/** Parses JSON from the server, where users and agents have chosen names and titles. Returns these without direction marks. */
export const parseReceivedJson = (json: string): unknown =>
  marksInJson.test(json)
    ? JSON.parse(json, (key, value: unknown) => (isName(key, value) ? withoutDirectionMarks(value) : value))
    : JSON.parse(json)
