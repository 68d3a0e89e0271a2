/** The sections beside an issue, in their usual order. */
export const ISSUE_SIDEBAR_SECTIONS = [
  'properties',
  'quick_actions',
  'wakeups',
  'plugins',
  'parent',
  'relations',
  'pull_requests',
  'environments',
  'deliverables',
  'apps',
  'execution_log',
  'metadata',
] as const
export type IssueSidebarSection = (typeof ISSUE_SIDEBAR_SECTIONS)[number]

/** The order that somebody arranged. A section that is newer than it stands behind the one that it usually follows. */
export function resolveIssueSidebarOrder(saved: readonly string[] | null | undefined): IssueSidebarSection[] {
  if (!saved) return [...ISSUE_SIDEBAR_SECTIONS]
  const known = ISSUE_SIDEBAR_SECTIONS.filter((id) => saved.includes(id))
  const order = known.toSorted((a, b) => saved.indexOf(a) - saved.indexOf(b))
  for (const [at, id] of ISSUE_SIDEBAR_SECTIONS.entries()) {
    if (order.includes(id)) continue
    const before = ISSUE_SIDEBAR_SECTIONS[at - 1]
    order.splice(before ? order.indexOf(before) + 1 : 0, 0, id)
  }
  return order
}
