import type { InboxTab } from './inbox-selection-store.ts'

/** Converts the `view` parameter of the inbox page to a tab. */
export const inboxTabFromParam = (value: string | null): InboxTab =>
  value === 'snoozed' || value === 'archived' ? value : 'inbox'
