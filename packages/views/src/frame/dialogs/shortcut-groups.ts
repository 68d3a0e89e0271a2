import { isPathWithin } from '@quorvel/core/paths/is-path-within.ts'
import type { WorkspacePaths } from '@quorvel/core/paths/workspace-paths.ts'
import type { ShortcutActionId } from '@quorvel/core/shortcuts/shortcut-actions.ts'
import { createShortcutChord, type ShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'

/** A row of the list of shortcuts: an action whose shortcut users can change, or one with fixed keys. */
export type ShortcutSheetRow =
  | { kind: 'action'; id: ShortcutActionId }
  | { kind: 'fixed'; id: string; chords: ShortcutChord[] }

export interface ShortcutSheetGroup {
  id: string
  rows: ShortcutSheetRow[]
}

const actions = (...ids: ShortcutActionId[]) => ids.map((id): ShortcutSheetRow => ({ kind: 'action', id }))
const fixed = (id: string, ...chords: ShortcutChord[]): ShortcutSheetRow => ({ kind: 'fixed', id, chords })
const plain = createShortcutChord
const primary = (key: string) => createShortcutChord(key, { primary: true })

export const SHORTCUT_GROUPS: readonly ShortcutSheetGroup[] = [
  {
    id: 'general',
    rows: [
      ...actions('openSearch', 'createIssue', 'toggleSidebar', 'toggleRightSidebar', 'goBack', 'goForward'),
      ...actions('send', 'voiceInput', 'showShortcuts'),
      fixed('text_toolbar', plain('F10', { alt: true })),
    ],
  },
  {
    id: 'list',
    rows: [
      fixed('move', plain('J'), plain('K')),
      fixed('open', plain('Enter')),
      fixed('peek', plain('Space')),
      fixed('select', plain('X')),
      fixed('clear', plain('Escape')),
    ],
  },
  {
    id: 'issue',
    rows: actions(
      'setIssueStatus',
      'assignIssue',
      'setIssuePriority',
      'setIssueLabels',
      'setIssueDueDate',
      'moveIssueToProject',
      'runIssueQuickAction',
      'replyToIssue',
      'findInIssue',
    ),
  },
  {
    id: 'inbox',
    rows: actions(
      'nextInboxItem',
      'prevInboxItem',
      'archiveInboxItem',
      'unsubscribeArchiveInboxItem',
      'snoozeInboxItem',
      'markInboxUnread',
      'undoInboxAction',
    ),
  },
  {
    id: 'go',
    rows: actions(
      'goInbox',
      'goChat',
      'goMyIssues',
      'goIssues',
      'goProjects',
      'goAutopilots',
      'goAgents',
      'goSquads',
      'goUsage',
      'goRuntimes',
      'goSkills',
      'goSettings',
    ),
  },
  { id: 'chat', rows: actions('toggleChat', 'newChat') },
  {
    id: 'window',
    rows: [
      fixed('settings', primary(',')),
      fixed('close_tab', primary('W')),
      fixed('tabs', primary('1–8')),
      fixed('zoom', primary('Plus'), primary('Minus')),
    ],
  },
]

/** Returns the ids of the groups that apply to a page, the most specific first. */
export function shortcutGroupsOf(pathname: string, paths: WorkspacePaths): string[] {
  const isBelow = (page: string) => pathname.startsWith(`${page}/`)
  const isUnder = (page: string) => isPathWithin(pathname, page)
  if (isUnder(paths.inbox())) return ['inbox', 'issue']
  if (isBelow(paths.issues())) return ['issue']
  const listsIssues =
    pathname === paths.issues() || isUnder(paths.myIssues()) || isUnder(paths.views()) || isBelow(paths.projects())
  return listsIssues ? ['list', 'issue'] : []
}
