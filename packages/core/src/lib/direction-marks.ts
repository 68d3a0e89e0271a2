const marks = /[\u202A-\u202E\u2066-\u2069]/g
/** The same characters in JSON, which may contain them as they are or escaped. */
const marksInJson = /[\u202A-\u202E\u2066-\u2069]|\\u20(?:2[a-e]|6[6-9])/i

/**
 * Removes characters that change the reading direction from the name of a file or person. They can show the program
 * "invoicefdp.exe" as "invoiceexe.pdf", and turn around the text after a name.
 */
export const withoutDirectionMarks = (name: string): string => name.replace(marks, '')

const isName = (key: string, value: unknown): value is string => typeof value === 'string' && key.endsWith('name')

/** Parses JSON from the server, where users and agents have chosen the names. Returns them without direction marks. */
export const parseReceivedJson = (json: string): unknown =>
  marksInJson.test(json)
    ? JSON.parse(json, (key, value: unknown) => (isName(key, value) ? withoutDirectionMarks(value) : value))
    : JSON.parse(json)
