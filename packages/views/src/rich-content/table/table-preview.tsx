import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { useMemo, type MouseEventHandler } from 'react'
import { parseDelimited, sniffDelimiter, toTable } from './delimited-text.ts'
import { describeColumns, SortableTable, type SortableRow } from './sortable-table.tsx'
import { TableCounts } from './table-counts.tsx'

const MIN_RESIZED_WIDTH = 48
const ROW_HEIGHT = 36

interface TablePreviewProps {
  text: string
  /** A tab, or undefined to detect the delimiter. */
  delimiter?: string | undefined
  /** Handles a click on the ground beside the table. */
  onGroundClick?: MouseEventHandler | undefined
}

const renderCell = ({ cells }: SortableRow, column: number, numeric: boolean) => {
  const text = cells[column] ?? ''
  return (
    <TruncatedTooltip content={text}>
      <span className={cn('block truncate', numeric && 'text-right tabular-nums')}>{text}</span>
    </TruncatedTooltip>
  )
}

/** Shows a CSV or TSV file as a table. Give it a `key` for each file. */
export function TablePreview({ text, delimiter, onGroundClick }: TablePreviewProps) {
  const { t } = useT('editor')
  const table = useMemo(
    () => toTable(parseDelimited(text, delimiter === '\t' ? '\t' : sniffDelimiter(text))),
    [text, delimiter],
  )
  const columns = useMemo(() => describeColumns(table.header, table.rows), [table])
  const rows = useMemo(() => table.rows.map((cells, index): SortableRow => ({ index, cells })), [table])
  return (
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions -- Escape does the same
    <div className="flex size-full min-h-0 flex-col" onClick={onGroundClick}>
      <SortableTable
        header={table.header}
        columns={columns}
        rows={rows}
        rowCount={rows.length}
        minColumnWidth={MIN_RESIZED_WIDTH}
        renderCell={renderCell}
        virtualRowHeight={ROW_HEIGHT}
        emptyMessage={t(($) => $.attachment.table_empty)}
        centred
        footer={<TableCounts rows={rows.length} columns={table.columnCount} />}
      />
    </div>
  )
}
