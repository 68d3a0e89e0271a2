/** Puts the text on one line and escapes "|", because both would break a Markdown table cell. */
const cellText = (cell: HTMLTableCellElement): string =>
  cell.innerText
    .replace(/\s+/g, ' ')
    .trim()
    .replaceAll('|', String.raw`\|`)

const line = (cells: string[]): string => `| ${cells.join(' | ')} |`

/** Converts a rendered table to Markdown. The first row becomes the header. */
export function tableToMarkdown(table: HTMLTableElement): string {
  // `table.rows` excludes the rows of nested tables.
  const rows = Array.from(table.rows, (row) => Array.from(row.cells, cellText))
  const width = Math.max(0, ...rows.map((cells) => cells.length))
  const [header, ...body] = rows.map((cells) => line([...cells, ...Array<string>(width - cells.length).fill('')]))
  if (header === undefined) return ''
  return [header, line(Array<string>(width).fill('---')), ...body].join('\n')
}
