import { createWorkspaceStore } from '../../platform/workspace-store.ts'
import {
  DEFAULT_SIDEBAR_ISSUE_SETTINGS,
  DEFAULT_SIDEBAR_PROJECT_SETTINGS,
  type SidebarIssueSettings,
  type SidebarProjectSettings,
} from '../surface/sidebar/settings.ts'

export interface SidebarInboxSettings {
  /** The maximum number of rows. */
  limit: number
  showCount: boolean
  /** Whether the inbox icon in the rail also shows the count. */
  railBadge: boolean
  compact: boolean
}

/** An issue to scroll to, and the list that contains it. */
export interface SidebarLocate {
  issueId: string
  source: string
}

interface KeptSidebarTree {
  /** The keys of expanded rows. */
  expanded: string[]
  /**
   * Local defaults for the next three settings, until the server has stored the user's own. See
   * `useSidebarProjectPrefs`.
   */
  issueSettings: SidebarIssueSettings
  projectSettings: SidebarProjectSettings
  projectOrder: string[]
  inboxSettings: SidebarInboxSettings
  pinnedLimit: number
  viewsShowCount: boolean
  inboxCollapsed: boolean
  projectsCollapsed: boolean
  viewsCollapsed: boolean
  pinnedCollapsed: boolean
  workingCollapsed: boolean
  needsAttentionCollapsed: boolean
}

export interface SidebarTree extends KeptSidebarTree {
  /** The issue to scroll to. Its row clears this field when it has scrolled into view. */
  locate: SidebarLocate | null
  requestLocate: (locate: SidebarLocate | null) => void
  setExpanded: (key: string, expanded: boolean) => void
  setInboxSettings: (patch: Partial<SidebarInboxSettings>) => void
  setPinnedLimit: (pinnedLimit: number) => void
  setViewsShowCount: (viewsShowCount: boolean) => void
  setInboxCollapsed: (inboxCollapsed: boolean) => void
  setProjectsCollapsed: (projectsCollapsed: boolean) => void
  setViewsCollapsed: (viewsCollapsed: boolean) => void
  setPinnedCollapsed: (pinnedCollapsed: boolean) => void
  setWorkingCollapsed: (workingCollapsed: boolean) => void
  setNeedsAttentionCollapsed: (needsAttentionCollapsed: boolean) => void
}

export const DEFAULT_SIDEBAR_INBOX_SETTINGS: SidebarInboxSettings = {
  limit: 5,
  showCount: true,
  railBadge: true,
  compact: true,
}

export const DEFAULT_PINNED_LIMIT = 5

const initialTree: KeptSidebarTree = {
  expanded: [],
  issueSettings: DEFAULT_SIDEBAR_ISSUE_SETTINGS,
  projectSettings: DEFAULT_SIDEBAR_PROJECT_SETTINGS,
  projectOrder: [],
  inboxSettings: DEFAULT_SIDEBAR_INBOX_SETTINGS,
  pinnedLimit: DEFAULT_PINNED_LIMIT,
  viewsShowCount: false,
  inboxCollapsed: false,
  projectsCollapsed: false,
  viewsCollapsed: false,
  pinnedCollapsed: false,
  workingCollapsed: false,
  needsAttentionCollapsed: false,
}
const keptFields = Object.keys(initialTree) as (keyof KeptSidebarTree)[]

/** Compact inbox rows are the default since version 3. Existing users keep their previous layout. */
function migrateSidebarTree(kept: unknown, version: number): Partial<KeptSidebarTree> {
  const tree = (kept ?? {}) as Partial<KeptSidebarTree>
  const compact = version !== 1 && (tree.inboxSettings?.compact ?? false)
  return { ...tree, inboxSettings: { ...DEFAULT_SIDEBAR_INBOX_SETTINGS, ...tree.inboxSettings, compact } }
}

/** Expanded rows and settings of the work panel, stored on this device. */
export const useSidebarTreeStore = createWorkspaceStore<SidebarTree, Partial<KeptSidebarTree>>(
  (set) => ({
    ...initialTree,
    locate: null,
    requestLocate: (locate) => set({ locate }),
    setExpanded: (key, expanded) =>
      set((tree) => {
        if (tree.expanded.includes(key) === expanded) return tree
        return { expanded: expanded ? [...tree.expanded, key] : tree.expanded.filter((other) => other !== key) }
      }),
    setInboxSettings: (patch) => set(({ inboxSettings }) => ({ inboxSettings: { ...inboxSettings, ...patch } })),
    setPinnedLimit: (pinnedLimit) => set({ pinnedLimit }),
    setViewsShowCount: (viewsShowCount) => set({ viewsShowCount }),
    setInboxCollapsed: (inboxCollapsed) => set({ inboxCollapsed }),
    setProjectsCollapsed: (projectsCollapsed) => set({ projectsCollapsed }),
    setViewsCollapsed: (viewsCollapsed) => set({ viewsCollapsed }),
    setPinnedCollapsed: (pinnedCollapsed) => set({ pinnedCollapsed }),
    setWorkingCollapsed: (workingCollapsed) => set({ workingCollapsed }),
    setNeedsAttentionCollapsed: (needsAttentionCollapsed) => set({ needsAttentionCollapsed }),
  }),
  {
    name: 'quorvel_sidebar_tree',
    version: 3,
    migrate: migrateSidebarTree,
    partialize: (tree) => Object.fromEntries(keptFields.map((field) => [field, tree[field]])),
    merge: (kept, initial, held) => ({
      ...initial,
      // The request to scroll to an issue is kept, because it may be made together with a switch to the issue's
      // workspace.
      locate: held.locate,
      ...kept,
      issueSettings: { ...DEFAULT_SIDEBAR_ISSUE_SETTINGS, ...kept.issueSettings },
      projectSettings: { ...DEFAULT_SIDEBAR_PROJECT_SETTINGS, ...kept.projectSettings },
      inboxSettings: { ...DEFAULT_SIDEBAR_INBOX_SETTINGS, ...kept.inboxSettings },
    }),
  },
)
