/** A person's notification preferences in one workspace, by key. Missing keys have their default. */
export type PreferenceMap = Record<string, string>

/** Notification groups that can be muted in the inbox, by topic. */
export const INBOX_CATEGORIES = [
  { key: 'issues', groups: ['assignments', 'status_changes', 'issue_updates'] },
  { key: 'conversations', groups: ['comments', 'mentions', 'reactions'] },
  { key: 'agents', groups: ['agent_activity'] },
] as const

type NotificationGroup = (typeof INBOX_CATEGORIES)[number]['groups'][number]
/**
 * Keeps the order of the categories. `defaults` is built from this list, so a group added to a
 * category gets the default 'all' and becomes a key that is written. The `Record` type of
 * `NOTIFICATION_TYPES` then demands an entry for it.
 */
export const INBOX_NOTIFICATION_GROUPS: readonly NotificationGroup[] = INBOX_CATEGORIES.flatMap(({ groups }) => [
  ...groups,
])

/** The notification types of each group. Other types can't be muted. */
export const NOTIFICATION_TYPES: Record<NotificationGroup, readonly string[]> = {
  assignments: ['issue_assigned', 'unassigned', 'assignee_changed', 'review_requested'],
  status_changes: ['status_changed', 'children_done', 'blockers_done'],
  issue_updates: ['issue_created', 'priority_changed', 'start_date_changed', 'due_date_changed'],
  comments: ['new_comment', 'doc_comment'],
  mentions: ['mentioned', 'doc_mentioned'],
  reactions: ['reaction_added'],
  agent_activity: ['task_completed', 'task_failed', 'agent_blocked', 'agent_completed'],
}

/** The user's own actions that can archive the related notification. */
export const AUTO_ARCHIVE_GROUPS = [
  {
    key: 'progress',
    actions: [
      { key: 'auto_archive_completed', label: 'completed' },
      { key: 'auto_archive_status_changed', label: 'status_changed' },
      { key: 'auto_archive_assigned', label: 'assigned' },
    ],
  },
  {
    key: 'answers',
    actions: [
      { key: 'auto_archive_commented', label: 'commented' },
      { key: 'auto_archive_reacted', label: 'reacted' },
    ],
  },
  { key: 'agents', actions: [{ key: 'auto_archive_agent_started', label: 'agent_started' }] },
] as const

export type AutoArchiveAction = (typeof AUTO_ARCHIVE_GROUPS)[number]['actions'][number]['key']
/**
 * Must stand above the presets and `defaults`, which read it while the module loads.
 */
const AUTO_ARCHIVE_ACTIONS: readonly AutoArchiveAction[] = AUTO_ARCHIVE_GROUPS.flatMap(({ actions }) =>
  actions.map(({ key }) => key),
)

export const AUTO_ARCHIVE_PRESET_ORDER = ['handled', 'completed', 'never'] as const
export type AutoArchivePreset = (typeof AUTO_ARCHIVE_PRESET_ORDER)[number]
/**
 * 'handled' is derived, so it holds five of the six actions now, and a new action joins it by
 * itself. Preferences stored before that lack the new key, read it as 'off' and then count as
 * 'custom'.
 */
export const AUTO_ARCHIVE_PRESETS: Record<AutoArchivePreset, readonly AutoArchiveAction[]> = {
  handled: AUTO_ARCHIVE_ACTIONS.filter((action) => action !== 'auto_archive_reacted'),
  completed: ['auto_archive_completed'],
  never: [],
}

/**
 * The order of the spreads matters: `auto_archive_completed` is first set to 'off' with the other
 * actions, and the last line turns it on. The keys also limit what is saved, because a patch
 * compares only `PREFERENCE_KEYS`.
 */
const defaults: PreferenceMap = {
  ...Object.fromEntries(INBOX_NOTIFICATION_GROUPS.map((group) => [group, 'all'])),
  squad_handoffs: 'all',
  others_issues: 'key_updates',
  system_notifications: 'all',
  chat_replies: 'all',
  ...Object.fromEntries(AUTO_ARCHIVE_ACTIONS.map((action) => [action, 'off'])),
  auto_archive_completed: 'on',
}

/** The keys that this client writes. */
export const PREFERENCE_KEYS: readonly string[] = Object.keys(defaults)

/**
 * A stored value wins, then the default, then 'all' for a key that has no default. A stored empty
 * string counts as a value, since `??` skips only null and undefined.
 */
export const notificationPreferenceValue = (preferences: PreferenceMap, key: string): string =>
  (Object.hasOwn(preferences, key) ? preferences[key] : undefined) ?? defaults[key] ?? 'all'

export const isMuted = (preferences: PreferenceMap, key: string): boolean =>
  notificationPreferenceValue(preferences, key) === 'muted'

/** Preferences that enable exactly these actions and disable the others. */
export const autoArchivePreferences = (on: readonly AutoArchiveAction[]): PreferenceMap =>
  Object.fromEntries(AUTO_ARCHIVE_ACTIONS.map((action) => [action, on.includes(action) ? 'on' : 'off']))

/**
 * Reads defaults too, so an empty map gives `auto_archive_completed`. The result has the order of
 * the table, not of the map.
 */
export const autoArchiveActionsOn = (preferences: PreferenceMap): AutoArchiveAction[] =>
  AUTO_ARCHIVE_ACTIONS.filter((action) => notificationPreferenceValue(preferences, action) === 'on')

/**
 * Judges by the effective values: an empty map is 'completed', and only `{ auto_archive_completed:
 * 'off' }` is 'never'.
 */
export function autoArchivePreset(preferences: PreferenceMap): AutoArchivePreset | 'custom' {
  const on = autoArchiveActionsOn(preferences)
  // Ignores order. Equal length plus inclusion is enough because neither list has duplicates.
  // Without the length check, an empty `on` would match 'handled', the first preset tried.
  const isSame = (actions: readonly string[]) =>
    actions.length === on.length && on.every((one) => actions.includes(one))
  return AUTO_ARCHIVE_PRESET_ORDER.find((preset) => isSame(AUTO_ARCHIVE_PRESETS[preset])) ?? 'custom'
}
