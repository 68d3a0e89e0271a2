/** Every key begins with "inbox": the family has a retry rule of its own. */
export const inboxKeys = {
  all: (ws: string) => ['inbox', ws] as const,
  list: (ws: string) => ['inbox', ws, 'list'] as const,
  snoozed: (ws: string) => ['inbox', ws, 'snoozed'] as const,
  archived: (ws: string) => ['inbox', ws, 'archived'] as const,
  pages: (ws: string) => ['inbox', ws, 'archived', 'pages'] as const,
  lookup: (ws: string) => ['inbox', ws, 'archived', 'lookup'] as const,
  facets: (ws: string) => ['inbox', ws, 'facets'] as const,
  /** Unread counts of all the user's workspaces. */
  summary: () => ['inbox', 'unread-summary'] as const,
}

/** Carried by running writes of notifications, so that the inbox is not read in the middle of them. */
export const inboxWriteMutationKey = (ws: string) => ['inbox-write', ws] as const

export const notificationPreferenceKeys = {
  /** Those of every workspace. */
  root: () => ['notification-preferences'] as const,
  all: (ws: string) => ['notification-preferences', ws] as const,
}
