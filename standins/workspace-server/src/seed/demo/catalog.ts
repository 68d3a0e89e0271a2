/**
 * Holds the labels, projects and properties of the demonstration as constant tables, keyed by
 * short names that other seed code can use instead of database ids. The key types are derived from
 * the tables, so a new entry extends its type, and a removed one turns a typed use of its key into
 * a compile error.
 */
export const labels = {
  bug: '#ef4444',
  sync: '#3b82f6',
  api: '#14b8a6',
  design: '#a855f7',
  performance: '#22c55e',
  docs: '#6b7280',
  customer: '#f97316',
  security: '#ec4899',
  accessibility: '#6366f1',
} as const
export type LabelKey = keyof typeof labels

/**
 * Fields such as due, visibility and archived stand only on some entries. Because of the const
 * assertion, code that handles any project has to check that such a field is present before it
 * reads it. The leads are plain strings here, and this table does not check them against the
 * people.
 */
export const projects = {
  offline: {
    title: 'Offline first',
    icon: '📡',
    status: 'in_progress',
    lead: 'tomas',
    due: 34,
    description:
      'A technician in a cellar does the same work as one in the office, and nothing is lost on the way back up.',
  },
  dispatch: {
    title: 'Dispatch',
    icon: '🧭',
    status: 'in_progress',
    lead: 'mira',
    due: 48,
    description: 'Who drives where, and when.',
  },
  billing: {
    title: 'Billing',
    icon: '🧾',
    status: 'in_progress',
    lead: 'yuki',
    due: 20,
    description: 'From a finished visit to a paid invoice.',
  },
  mobile: {
    title: 'Mobile 5.0',
    icon: '📱',
    status: 'in_progress',
    lead: 'priya',
    due: 27,
    description: 'The new app for technicians. In the stores before the winter rush.',
  },
  pricing: {
    title: 'Pricing for next year',
    icon: '🔒',
    status: 'planned',
    lead: 'jonas',
    visibility: 'private',
    description: 'Only for those who talk to the big customers about it.',
  },
  visits: {
    title: 'Visits API v1',
    icon: '📦',
    status: 'completed',
    lead: 'samuel',
    archived: true,
    description: 'Switched off after everyone had moved on.',
  },
} as const
export type ProjectKey = keyof typeof projects

/**
 * Options map a stable key to a pair of label and colour, in that order: ios is shown as iPhone.
 * Only the two select types have them.
 */
export const properties = {
  customer: { name: 'Customer', type: 'text', icon: 'briefcase-business' },
  platform: {
    name: 'Platform',
    type: 'multi_select',
    options: { android: ['Android', '#22c55e'], ios: ['iPhone', '#6b7280'], web: ['Browser', '#3b82f6'] },
  },
  effort: {
    name: 'Effort',
    type: 'select',
    options: { small: ['Hours', '#14b8a6'], medium: ['Days', '#eab308'], large: ['Weeks', '#f97316'] },
  },
  regression: { name: 'Worked before', type: 'checkbox' },
  reports: { name: 'Customer reports', type: 'number' },
  promised: { name: 'Promised for', type: 'date' },
  thread: { name: 'Support thread', type: 'url' },
  tester: { name: 'Tester', type: 'actor' },
  versions: { name: 'Seen in', type: 'multi_text' },
} as const
export type PropertyKey = keyof typeof properties
