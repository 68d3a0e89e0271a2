import { useState } from 'react'

/** The first rows of a section. The open row takes the last place rather than being hidden. `openIndex` is -1 when none is open. */
export function limitSectionRows<Row>(rows: readonly Row[], limit: number, openIndex: number): readonly Row[] {
  const open = rows[openIndex]
  return open !== undefined && openIndex >= limit ? [...rows.slice(0, limit - 1), open] : rows.slice(0, limit)
}

/** The rows that a tab of the section shows, until all of them are asked for. */
export function useSectionLimit<Row>(rows: readonly Row[], limit: number, openIndex: number) {
  const [expanded, setExpanded] = useState(false)
  const shown = expanded ? rows : limitSectionRows(rows, limit, openIndex)
  return {
    shown,
    more: rows.length > limit,
    hidden: rows.length - shown.length,
    expanded,
    toggle: () => setExpanded((isExpanded) => !isExpanded),
  }
}
