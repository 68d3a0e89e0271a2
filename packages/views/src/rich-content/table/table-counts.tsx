import { useT } from '@quorvel/core/lib/use-t.ts'

interface TableCountsProps {
  rows: number
  columns: number
  /** The number of rows that match the filter, if one is set. */
  shown?: number | undefined
}

export function TableCounts({ rows, columns, shown }: TableCountsProps) {
  const { t } = useT('editor')
  return (
    <footer className="flex h-8 flex-none items-center border-t border-border px-3 text-caption whitespace-pre text-muted-foreground tabular-nums">
      {shown !== undefined && `${shown} / `}
      {t(($) => $.attachment.table_rows, { count: rows })} · {t(($) => $.attachment.table_columns, { count: columns })}
    </footer>
  )
}
