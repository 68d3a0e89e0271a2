/** Spreadsheet programs execute texts that start with these characters as formulas, and anybody can write a title. */
const FORMULA = /^[=+\-@\t\r]/
const NUMBER = /^[+-]?\d+([.,]\d+)?$/
/** Spreadsheet programs would interpret "11/14" sub-issues as a date. */
const FRACTION = /^\d+\/\d+$/

function written(value: string): string {
  const isMisread = (FORMULA.test(value) && !NUMBER.test(value)) || FRACTION.test(value)
  const text = isMisread ? `'${value}` : value
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text
}

/** Returns a header line and a line for each row in the format of RFC 4180. */
export const buildIssueTableCsv = (header: readonly string[], rows: readonly (readonly string[])[]): string =>
  [header, ...rows].map((cells) => `${cells.map(written).join(',')}\r\n`).join('')
