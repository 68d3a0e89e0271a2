/*
 * Shows a table model in a large dialog, where its rows can be filtered, sorted and copied. The
 * plain texts of the model serve for filtering, for describing the columns and for the CSV, while
 * the cells on screen are the already rendered nodes from `rows`. The two are joined by the row
 * index, which each row keeps through filtering and sorting. Copying ignores the filter: the CSV
 * is built from all rows, and the Markdown comes from the caller.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { CopyCheckIcon } from '@quorvel/ui/components/copy-check-icon.tsx'
import { Dialog, DialogContent, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { SearchClearButton, SearchField } from '@quorvel/ui/components/search-field.tsx'
import { useCopyFeedback } from '@quorvel/ui/hooks/use-copy-feedback.ts'
import { X } from 'lucide-react'
import { useCallback, useMemo, useState } from 'react'
import { buildIssueTableCsv as tableToCsv } from '../../issues/table/export/build-issue-table-csv.ts'
import type { RichTableModel } from './rich-table-model.ts'
import { describeColumns, SortableTable, type SortableRow } from './sortable-table.tsx'
import { TableCounts } from './table-counts.tsx'

/**
 * Applies to columns resized in this dialog. The table in the text has its own lower limit of 48.
 */
const MIN_RESIZED_WIDTH = 64

/**
 * Expects `filter` in lower case already, because only `text` is converted here.
 */
const matchesFilter = (text: string, filter: string) => text.toLowerCase().includes(filter)

interface RichTableDialogProps {
  model: RichTableModel
  open: boolean
  onOpenChange: (open: boolean) => void
  getMarkdown: () => string
}

/** Shows a table enlarged, with sorting, filtering and copying. */
export function RichTableDialog({ model, open, onOpenChange, getMarkdown }: RichTableDialogProps) {
  const { t } = useT('editor')
  const [filter, setFilter] = useState('')
  // Each copy button has its own state, so that the check mark appears only on the one that was
  // pressed.
  const markdown = useCopyFeedback()
  const csv = useCopyFeedback()
  const { headerText, rowText, rows: drawn } = model
  // Described from all rows, not from the shown ones, so that typing a filter can't turn a text
  // column into a numeric one.
  const columns = useMemo(() => describeColumns(headerText, rowText), [headerText, rowText])
  // `index` is the position in the model. `renderCell` needs it to find the drawn cell, because
  // the position on screen changes with filter and order.
  const rows = useMemo(() => rowText.map((cells, index): SortableRow => ({ index, cells })), [rowText])
  const shown = useMemo(() => {
    const wanted = filter.trim().toLowerCase()
    // The whole filter must occur within a single cell. "open bug" doesn't find a row with "open"
    // in one cell and "bug" in the next.
    return wanted === '' ? rows : rows.filter(({ cells }) => cells.some((text) => matchesFilter(text, wanted)))
  }, [rows, filter])
  // Keeps its identity while the filter changes, since it depends only on the drawn rows.
  const renderCell = useCallback(
    ({ index }: SortableRow, column: number, numeric: boolean) => (
      <div className={cn('written-content', numeric && 'text-right tabular-nums')}>{drawn[index]?.[column]}</div>
    ),
    [drawn],
  )
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent
        showCloseButton={false}
        className="flex h-[85vh] w-[calc(100vw-4rem)] flex-col gap-0 overflow-hidden p-0 sm:max-w-6xl"
      >
        <header className="flex h-12 flex-none items-center gap-2 border-b border-border pr-2 pl-4">
          <DialogTitle className="mr-auto text-title-sm">{t(($) => $.table.expanded_title)}</DialogTitle>
          <SearchField
            label={t(($) => $.table.filter_placeholder)}
            value={filter}
            onValueChange={setFilter}
            className="h-(--button-height-sm) w-56"
          >
            {filter !== '' && (
              <SearchClearButton label={t(($) => $.table.clear_filter)} onClear={() => setFilter('')} />
            )}
          </SearchField>
          <Button variant="ghost" size="sm" onClick={() => void markdown.copy(getMarkdown())}>
            <CopyCheckIcon copied={markdown.copied} />
            {t(($) => $.table.copy_markdown)}
          </Button>
          <Button variant="ghost" size="sm" onClick={() => void csv.copy(tableToCsv(headerText, rowText))}>
            <CopyCheckIcon copied={csv.copied} />
            {t(($) => $.table.copy_csv)}
          </Button>
          <IconButton label={t(($) => $.table.close)} onClick={() => onOpenChange(false)}>
            <X size={16} />
          </IconButton>
        </header>
        <SortableTable
          header={headerText}
          columns={columns}
          rows={shown}
          rowCount={rows.length}
          minColumnWidth={MIN_RESIZED_WIDTH}
          renderCell={renderCell}
          alignTop
          emptyMessage={t(($) => $.table.no_matches)}
          footer={
            <TableCounts
              rows={rows.length}
              columns={headerText.length}
              shown={shown.length < rows.length ? shown.length : undefined}
            />
          }
        />
      </DialogContent>
    </Dialog>
  )
}
