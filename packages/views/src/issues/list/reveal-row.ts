/** Marks the element with the rows of a group. The value is the group's id. */
export const GROUP_ROWS_ATTR = 'data-group-rows'

/** Scrolls just enough to make a row visible. The row may not have been rendered yet. */
export function revealRow(scroller: HTMLElement, groupId: string, ids: readonly string[], issueId: string): void {
  const rows = scroller.querySelector<HTMLElement>(`[${GROUP_ROWS_ATTR}="${CSS.escape(groupId)}"]`)
  if (!rows) return
  const height = rows.offsetHeight / ids.length
  const top = rows.offsetTop + ids.indexOf(issueId) * height
  // The group's heading covers the top of the visible part, and the toolbar of selected issues the bottom.
  const { scrollPaddingTop, scrollPaddingBottom } = getComputedStyle(scroller)
  const first = top - Number.parseFloat(scrollPaddingTop)
  const last = top + height + Number.parseFloat(scrollPaddingBottom) - scroller.clientHeight
  scroller.scrollTop = Math.min(first, Math.max(scroller.scrollTop, last))
}
