import { useState } from 'react'

/** Returns the first rows of a section. If the open row isn't among them, it replaces the last one. `openIndex` is -1 if no row is open. */
export function limitSectionRows<Row>(rows: readonly Row[], limit: number, openIndex: number): readonly Row[] {
  const open = rows[openIndex]
  return open !== undefined && openIndex >= limit ? [...rows.slice(0, limit - 1), open] : rows.slice(0, limit)
}

/** Returns the rows that a tab of the section shows, and the state of its "show more" button. */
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
