/** Characters that change the reading direction of the text after them. */
export const directionMarks = /[\u202A-\u202E\u2066-\u2069]/g
/** Marks that right-to-left texts need around punctuation and numbers. In other texts, they would only reorder numbers. */
const weakMarks = /[\u061C\u200E\u200F]/g
const lineWithWeakMarks = /^.*[\u061C\u200E\u200F].*$/gm
/** The characters of right-to-left scripts, as a part of a regular expression with the flag "v". */
export const rightToLeft = String.raw`[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC\u{10800}-\u{10FFF}\u{1E800}-\u{1EFFF}]`
export const rightToLeftLetter = new RegExp(`[${rightToLeft}&&\\p{L}]`, 'v')
/** Finds invisible characters that change the reading direction. In JSON, they can also be written as codes such as `\u202e`. */
const marksInJson = /[\u061C\u200E\u200F\u202A-\u202E\u2066-\u2069]|\\u(?:061c|20(?:0[ef]|2[a-e]|6[6-9]))/i

/**
 * Removes characters that change the reading direction. They can show the program "invoicefdp.exe" as "invoiceexe.pdf", and turn
 * around the text after a name.
 */
export const withoutDirectionMarks = (text: string): string =>
  text
    .replace(directionMarks, '')
    .replace(lineWithWeakMarks, (line) => (rightToLeftLetter.test(line) ? line : line.replace(weakMarks, '')))

/** Right-to-left letters and direction marks, which can change the order of the words around them. */
const turning = new RegExp(String.raw`[${rightToLeft}\u200F\u202A-\u202E\u2066-\u2069]`, 'v')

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
