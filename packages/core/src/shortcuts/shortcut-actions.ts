import { createShortcutChord, createShortcutSequence, type ShortcutChord } from './shortcut-chord.ts'

export type ShortcutCategory = 'general' | 'issue' | 'navigation'

interface ActionRow {
  id: string
  category: ShortcutCategory
  /** Null if the action has no shortcut by default. */
  defaultShortcut: ShortcutChord | null
  /**
   * Whether the shortcut also works in text fields. It then needs a modifier such as Ctrl. False for keys that texts use themselves,
   * such as Ctrl+B for bold.
   */
  allowInEditable: boolean
}

const plain = createShortcutChord
const shift = (key: string) => createShortcutChord(key, { shift: true })
const primary = (key: string, shifted = false) => createShortcutChord(key, { primary: true, shift: shifted })
const go = (key: string) => createShortcutSequence('G', createShortcutChord(key))

function action<Id extends string>(id: Id, category: ShortcutCategory, defaultShortcut: ShortcutChord | null) {
  return { id, category, defaultShortcut, allowInEditable: false } satisfies ActionRow
}
const whileTyping = <Row extends ActionRow>(row: Row) => ({ ...row, allowInEditable: true })

/**
 * All actions with a configurable shortcut. The components implement them. Conflicts are checked in this order, and
 * settings list the actions of a category in this order too.
 */
export const SHORTCUT_ACTIONS = [
  whileTyping(action('openSearch', 'general', primary('K'))),
  action('createIssue', 'general', plain('C')),
  action('toggleSidebar', 'general', primary('B')),
  action('toggleRightSidebar', 'general', primary('/')),
  whileTyping(action('toggleChat', 'general', primary('J'))),
  whileTyping(action('newChat', 'general', primary('J', true))),
  whileTyping(action('findInIssue', 'general', primary('F'))),
  action('archiveInboxItem', 'general', plain('E')),
  action('unsubscribeArchiveInboxItem', 'general', shift('E')),
  action('snoozeInboxItem', 'general', plain('H')),
  action('markInboxUnread', 'general', plain('U')),
  action('nextInboxItem', 'general', plain('J')),
  action('prevInboxItem', 'general', plain('K')),
  action('undoInboxAction', 'general', plain('Z')),
  action('setIssueStatus', 'issue', plain('S')),
  action('assignIssue', 'issue', plain('A')),
  action('setIssuePriority', 'issue', plain('P')),
  action('setIssueLabels', 'issue', plain('L')),
  action('setIssueDueDate', 'issue', shift('D')),
  action('moveIssueToProject', 'issue', shift('P')),
  action('runIssueQuickAction', 'issue', plain('Q')),
  action('replyToIssue', 'issue', plain('R')),
  action('showShortcuts', 'general', shift('?')),
  whileTyping(action('send', 'general', primary('Enter'))),
  whileTyping(action('voiceInput', 'general', null)),
  action('goBack', 'navigation', primary('[')),
  action('goForward', 'navigation', primary(']')),
  action('goInbox', 'navigation', go('I')),
  action('goChat', 'navigation', go('C')),
  action('goMyIssues', 'navigation', go('M')),
  action('goIssues', 'navigation', go('T')),
  action('goProjects', 'navigation', go('P')),
  action('goAutopilots', 'navigation', null),
  action('goAgents', 'navigation', go('A')),
  action('goSquads', 'navigation', null),
  action('goUsage', 'navigation', null),
  action('goRuntimes', 'navigation', null),
  action('goSkills', 'navigation', null),
  action('goSettings', 'navigation', null),
] as const

export type ShortcutActionId = (typeof SHORTCUT_ACTIONS)[number]['id']
export type ShortcutAction = ActionRow & { id: ShortcutActionId }

export const SHORTCUT_ACTION_IDS: ReadonlySet<string> = new Set(SHORTCUT_ACTIONS.map(({ id }) => id))

export const SHORTCUT_ACTION_BY_ID = Object.fromEntries(SHORTCUT_ACTIONS.map((row) => [row.id, row])) as Record<
  ShortcutActionId,
  ShortcutAction
>

export const isShortcutActionId = (id: string): id is ShortcutActionId => SHORTCUT_ACTION_IDS.has(id)
