/** On the rows of a group, with the group's id. */
export const GROUP_ROWS_ATTR = 'data-group-rows'

/** Scrolls as far as it takes to see one of a group's rows, which need not be drawn yet. */
export function revealRow(scroller: HTMLElement, groupId: string, ids: readonly string[], issueId: string): void {
  const rows = scroller.querySelector<HTMLElement>(`[${GROUP_ROWS_ATTR}="${CSS.escape(groupId)}"]`)
  if (!rows) return
  const height = rows.offsetHeight / ids.length
  const top = rows.offsetTop + ids.indexOf(issueId) * height
  // The group's heading stays above its rows.
  const covered = Number.parseFloat(getComputedStyle(scroller).scrollPaddingTop)
  if (top - covered < scroller.scrollTop) scroller.scrollTop = top - covered
  else scroller.scrollTop = Math.max(scroller.scrollTop, top + height - scroller.clientHeight)
}
