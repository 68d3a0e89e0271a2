import type { InboxTab } from './inbox-selection-store.ts'

/** The Inbox page's tab for its `view` parameter. */
export const inboxTabFromParam = (value: string | null): InboxTab =>
  value === 'snoozed' || value === 'archived' ? value : 'inbox'
