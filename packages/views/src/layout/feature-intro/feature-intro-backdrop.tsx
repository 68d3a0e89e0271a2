/*
 * Draws a dimmed header from the given column names and placeholder rows under it. Each row is a
 * grid of its own with the same template, which keeps the bars in line with the headings. The
 * whole block ignores the pointer and is hidden from assistive technology.
 */
import type { CSSProperties } from 'react'

const BACKDROP_ROWS = 16
const BAR_WIDTHS = ['62%', '44%', '71%', '53%', '38%', '66%', '49%']

/**
 * Cycles through the widths, so the bars look irregular but are the same on every render. Row 5 in
 * column 3 gives place 8, and 8 % 7 = 1 selects 44%.
 */
const barWidth = (place: number) => BAR_WIDTHS[place % BAR_WIDTHS.length]

/** A dimmed mock-up of the list that a page will show once it has items. */
export function FeatureIntroBackdrop({ columns }: { columns: readonly string[] }) {
  // This is 0 for one column and -1 for none. Both leave out `repeat()`, because a repeat count
  // below 1 would make the whole template invalid.
  const further = columns.length - 1
  const template: CSSProperties = {
    gridTemplateColumns: `minmax(12rem, 2fr)${further > 0 ? ` repeat(${further}, minmax(6rem, 1fr))` : ''}`,
  }
  const row = 'grid h-9 items-center gap-4 px-4'
  return (
    <div
      aria-hidden
      className="pointer-events-none absolute inset-0 -z-1 overflow-hidden mask-[linear-gradient(black,transparent_70%)] opacity-60 select-none"
    >
      <div style={template} className={`${row} border-b text-caption text-muted-foreground`}>
        {columns.map((name, column) => (
          <span key={column} className="truncate">
            {name}
          </span>
        ))}
      </div>
      {Array.from({ length: BACKDROP_ROWS }, (_row, index) => (
        <div key={index} style={template} className={row}>
          {columns.map((_name, column) =>
            column === 0 ? (
              <div key={column} className="flex min-w-0 items-center gap-2.5">
                <span className="size-5 flex-none rounded-xs bg-muted" />
                <span className="h-2.5 rounded-full bg-muted" style={{ width: barWidth(index) }} />
              </div>
            ) : (
              <span
                key={column}
                className="h-2.5 max-w-16 rounded-full bg-muted"
                style={{ width: barWidth(index + column) }}
              />
            ),
          )}
        </div>
      ))}
    </div>
  )
}
