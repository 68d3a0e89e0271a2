/** Spreadsheet programs run texts that begin like this. Anybody can write a title. */
const FORMULA = /^[=+\-@\t\r]/
const NUMBER = /^[+-]?\d+([.,]\d+)?$/
/** They take "11/14" sub-issues for a day in November. */
const FRACTION = /^\d+\/\d+$/

function written(value: string): string {
  const isMisread = (FORMULA.test(value) && !NUMBER.test(value)) || FRACTION.test(value)
  const text = isMisread ? `'${value}` : value
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text
}

/** One line for the header and one for each row, as RFC 4180 has it. */
export const buildIssueTableCsv = (header: readonly string[], rows: readonly (readonly string[])[]): string =>
  [header, ...rows].map((cells) => `${cells.map(written).join(',')}\r\n`).join('')
