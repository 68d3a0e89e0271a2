/** In Markdown a cell is one line, and a bar ends it. */
const cellText = (cell: HTMLTableCellElement): string =>
  cell.innerText
    .replace(/\s+/g, ' ')
    .trim()
    .replaceAll('|', String.raw`\|`)

const line = (cells: string[]): string => `| ${cells.join(' | ')} |`

/** A drawn table as text that can be pasted into a comment. The first row becomes the header. */
export function tableToMarkdown(table: HTMLTableElement): string {
  // Without the rows of tables inside its cells.
  const rows = Array.from(table.rows, (row) => Array.from(row.cells, cellText))
  const width = Math.max(0, ...rows.map((cells) => cells.length))
  const [header, ...body] = rows.map((cells) => line([...cells, ...Array<string>(width - cells.length).fill('')]))
  if (header === undefined) return ''
  return [header, line(Array<string>(width).fill('---')), ...body].join('\n')
}
