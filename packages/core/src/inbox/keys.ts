/** Every key begins with "inbox", because the query client has a retry rule for this prefix. */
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

/** The mutation key of notification writes. The inbox isn't refetched while one is running. */
export const inboxWriteMutationKey = (ws: string) => ['inbox-write', ws] as const

export const notificationPreferenceKeys = {
  /** The prefix for all workspaces. */
  root: () => ['notification-preferences'] as const,
  all: (ws: string) => ['notification-preferences', ws] as const,
}
