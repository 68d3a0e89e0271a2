import { resolveOrder } from '@quorvel/core/lib/item-order.ts'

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

export const resolveIssueSidebarOrder = (saved: readonly string[] | null | undefined): IssueSidebarSection[] =>
  resolveOrder(saved, ISSUE_SIDEBAR_SECTIONS)

/** The sections that guests can see. */
export const GUEST_SIDEBAR_SECTIONS: readonly IssueSidebarSection[] = ['properties', 'parent', 'deliverables']

export const ISSUE_SIDEBAR_ALWAYS_SHOWN: readonly IssueSidebarSection[] = ['properties']

/** Sections to which users can add a first entry while they are empty, in menu order. */
export const ADDABLE_ORDER = ['relations', 'pull_requests', 'environments', 'wakeups'] as const
export type AddableSection = (typeof ADDABLE_ORDER)[number]
