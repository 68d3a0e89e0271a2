import { createShortcutChord, createShortcutSequence, type ShortcutChord } from './shortcut-chord.ts'

export type ShortcutCategory = 'general' | 'issue' | 'navigation'

interface ActionRow {
  id: string
  category: ShortcutCategory
  /** Nothing: the action has no keys until the person gives it some. */
  defaultShortcut: ShortcutChord | null
  /** Whether it also works while somebody types. Its chord then needs a command modifier. */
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
 * Every action whose keys a person can choose. What an action does lies with the screen that listens for it. Conflicts are
 * looked for in this order, and lists of shortcuts keep it within a category.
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
