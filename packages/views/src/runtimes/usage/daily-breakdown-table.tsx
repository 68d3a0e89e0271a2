/*
 * Renders usage rows as a scrollable table in which only a slice of the rows exists in the DOM.
 * The body gets the full height of all rows, and each rendered row is placed absolutely by its
 * index, so the scrollbar behaves as if all were there. Scroll position and row height determine
 * the slice, which `useWindowedRange` hands back for rendering.
 */
import { clamp } from '@quorvel/core/lib/clamp.ts'
import { groupRows } from '@quorvel/core/lib/group-rows.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { UsageRow } from '@quorvel/core/usage/usage-cost.ts'
import { useCallback, useMemo, useState } from 'react'
import { formatTokens } from '../../usage/format-usage.ts'
import { useWindowedRange, type Range } from '../../windowing/use-windowed-range.ts'

/**
 * In pixels. The scroll arithmetic, the body height and the row positions all rely on it, so a row
 * must not grow with its content.
 */
const ROW_HEIGHT = 28
const FIRST_ROWS = 24

const columns = 'grid grid-cols-[5.5rem_minmax(8rem,1fr)_repeat(4,4.75rem)] items-center gap-2 px-3'
const figure = 'truncate text-right tabular-nums'

/** Lists the tokens of each model per day. Only renders the visible rows, because 90 days can have thousands. */
export function DailyBreakdownTable({ rows }: { rows: readonly UsageRow[] }) {
  const { t } = useT('runtimes')
  // Puts rows of the same date next to each other. Rows without a date share one group.
  const lines = useMemo(() => [...groupRows(rows, ({ date }) => date ?? '').values()].flat(), [rows])
  // The header counts as a row for screen readers, hence `count + 1` rows in total and an index of
  // 2 for the first line.
  const count = lines.length
  // State instead of a ref, so that attaching the element renders again and passes it to the hook.
  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  const find = useCallback(
    (within: HTMLElement, beyond: number): Range => {
      // Subtract one row for the table header, which is above the first row.
      const from = clamp(Math.floor(within.scrollTop / ROW_HEIGHT) - 1 - beyond, 0, count)
      // The end is exclusive and never before `from`. With `scrollTop` 280, `clientHeight` 320 and
      // `beyond` 5, the range is 10 - 1 - 5 = 4 to 22 + 5 = 27.
      return [from, clamp(Math.ceil((within.scrollTop + within.clientHeight) / ROW_HEIGHT) + beyond, from, count)]
    },
    [count],
  )
  const range = useWindowedRange(scroller, find, () => [0, FIRST_ROWS])
  // The range can stem from a longer list, for example just after a switch from 90 to 7 days, so
  // it is cut to the current count.
  const [from, to] = [Math.min(range[0], count), Math.min(range[1], count)]
  return (
    <div
      ref={setScroller}
      role="table"
      aria-rowcount={count + 1}
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- the keyboard scrolls it
      tabIndex={0}
      className="max-h-80 overflow-auto rounded-card border border-surface-border text-label font-normal"
    >
      <div
        role="row"
        className={`${columns} sticky top-0 z-1 min-w-140 border-b bg-surface-sunken text-caption text-muted-foreground`}
        style={{ height: ROW_HEIGHT }}
      >
        <span role="columnheader">{t(($) => $.usage.table_date)}</span>
        <span role="columnheader">{t(($) => $.usage.table_model)}</span>
        {(['input', 'output', 'cache_r', 'cache_w'] as const).map((name) => (
          <span key={name} role="columnheader" className={figure}>
            {t(($) => $.usage[`table_${name}`])}
          </span>
        ))}
      </div>
      <div role="rowgroup" className="relative min-w-140" style={{ height: count * ROW_HEIGHT }}>
        {lines.slice(from, to).map((row, index) => (
          <div
            key={from + index}
            role="row"
            aria-rowindex={from + index + 2}
            className={`${columns} absolute inset-x-0`}
            style={{ top: (from + index) * ROW_HEIGHT, height: ROW_HEIGHT }}
          >
            <span role="cell" className="tabular-nums">
              {row.date}
            </span>
            <span role="cell" className="truncate font-mono text-caption">
              {row.model}
            </span>
            {[row.input_tokens, row.output_tokens, row.cache_read_tokens, row.cache_write_tokens].map(
              (tokens, place) => (
                <span key={place} role="cell" className={figure}>
                  {formatTokens(tokens ?? 0)}
                </span>
              ),
            )}
          </div>
        ))}
      </div>
    </div>
  )
}
