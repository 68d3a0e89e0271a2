/** From one issue to another, both included, in the order of the table. Null when one of them isn't there. */
export function getIssueTableSelectionRange(
  ids: readonly string[],
  anchorId: string | null,
  targetId: string,
): readonly string[] | null {
  const [anchor, target] = [anchorId === null ? -1 : ids.indexOf(anchorId), ids.indexOf(targetId)]
  return anchor === -1 || target === -1 ? null : ids.slice(Math.min(anchor, target), Math.max(anchor, target) + 1)
}
