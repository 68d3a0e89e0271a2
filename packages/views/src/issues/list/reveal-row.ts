/** Marks the element with the rows of a group. The value is the group's id. */
export const GROUP_ROWS_ATTR = 'data-group-rows'

/** Scrolls just enough to make a row visible. The row may not have been rendered yet. */
export function revealRow(scroller: HTMLElement, groupId: string, ids: readonly string[], issueId: string): void {
  const rows = scroller.querySelector<HTMLElement>(`[${GROUP_ROWS_ATTR}="${CSS.escape(groupId)}"]`)
  if (!rows) return
  const height = rows.offsetHeight / ids.length
  const top = rows.offsetTop + ids.indexOf(issueId) * height
  // The group's heading covers the top of the visible part.
  const covered = Number.parseFloat(getComputedStyle(scroller).scrollPaddingTop)
  if (top - covered < scroller.scrollTop) scroller.scrollTop = top - covered
  else scroller.scrollTop = Math.max(scroller.scrollTop, top + height - scroller.clientHeight)
}
