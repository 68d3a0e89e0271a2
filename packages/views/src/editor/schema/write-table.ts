import type { Node } from '@tiptap/pm/model'
import { TableMap } from '@tiptap/pm/tables'
import { writeCell } from './write-inline.ts'

const rules: Record<string, string> = { left: ':--', center: ':-:', right: '--:' }

/** Uses the first row as the header, because Markdown tables must have one. */
export function writeTable(table: Node): string {
  const { width, height, map } = TableMap.get(table)
  const seen = new Set<number>()
  const writeRow = (cells: string[]) => `| ${cells.join(' | ')} |`
  const rows = Array.from({ length: height }, (_, row) =>
    writeRow(
      map.slice(row * width, (row + 1) * width).map((position) => {
        // A merged cell is written only at its first position.
        if (seen.has(position)) return ''
        seen.add(position)
        return writeCell(table.nodeAt(position)!)
      }),
    ),
  )
  const alignments = map.slice(0, width).map((position) => rules[table.nodeAt(position)!.attrs['align']] ?? '---')
  return [rows[0], writeRow(alignments), ...rows.slice(1)].join('\n')
}
