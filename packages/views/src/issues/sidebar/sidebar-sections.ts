/** The sections of the issue sidebar, in default order. */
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

/**
 * Returns the saved order of the sections. Sections that it doesn't contain are inserted after their default
 * predecessor.
 */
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

/** The sections that guests can see. */
export const GUEST_SIDEBAR_SECTIONS: readonly IssueSidebarSection[] = ['properties', 'parent', 'deliverables']

export const ISSUE_SIDEBAR_ALWAYS_SHOWN: readonly IssueSidebarSection[] = ['properties']

/** Sections to which users can add a first entry while they are empty, in menu order. */
export const ADDABLE_ORDER = ['relations', 'pull_requests', 'environments', 'wakeups'] as const
export type AddableSection = (typeof ADDABLE_ORDER)[number]

/** Moves a section to the position of another one. */
export function moveSection(order: readonly IssueSidebarSection[], id: string, over: string): IssueSidebarSection[] {
  const [from, to] = [order.findIndex((each) => each === id), order.findIndex((each) => each === over)]
  const moved = order[from]
  return moved && to >= 0 ? order.toSpliced(from, 1).toSpliced(to, 0, moved) : [...order]
}
