/** Returns the issues from one to another in table order, including both. Null if one of them isn't in the table. */
export function getIssueTableSelectionRange(
  ids: readonly string[],
  anchorId: string | null,
  targetId: string,
): readonly string[] | null {
  const [anchor, target] = [anchorId === null ? -1 : ids.indexOf(anchorId), ids.indexOf(targetId)]
  return anchor === -1 || target === -1 ? null : ids.slice(Math.min(anchor, target), Math.max(anchor, target) + 1)
}
