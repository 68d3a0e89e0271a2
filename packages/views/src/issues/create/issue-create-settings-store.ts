import { recordOf } from '@quorvel/core/lib/is-record.ts'
import { createWorkspaceStore } from '@quorvel/core/platform/workspace-store.ts'

export const MANUAL_CREATE_FIELDS = [
  'status',
  'priority',
  'assignee',
  'labels',
  'project',
  'due_date',
  'start_date',
] as const
export type CreateField = (typeof MANUAL_CREATE_FIELDS)[number]

/** The fields that a user can set when asking an agent to create an issue. */
export const QUICK_CREATE_FIELDS: readonly CreateField[] = ['priority', 'project', 'due_date']

interface IssueCreateSettings {
  manualCreateFields: readonly CreateField[]
  quickCreateFields: readonly CreateField[]
  setManualCreateFieldVisible: (field: CreateField, visible: boolean) => void
  setQuickCreateFieldVisible: (field: CreateField, visible: boolean) => void
}

const withField = (fields: readonly CreateField[], field: CreateField, visible: boolean) =>
  MANUAL_CREATE_FIELDS.filter((known) => (known === field ? visible : fields.includes(known)))

const readFields = (stored: unknown, otherwise: readonly CreateField[]) =>
  Array.isArray(stored) ? MANUAL_CREATE_FIELDS.filter((field) => stored.includes(field)) : otherwise

/** The fields that are always visible when creating an issue. The others are in a menu. Stored for each workspace. */
export const useIssueCreateSettingsStore = createWorkspaceStore<IssueCreateSettings>(
  (set) => ({
    manualCreateFields: ['status', 'priority', 'assignee', 'labels', 'project'],
    quickCreateFields: ['project'],
    setManualCreateFieldVisible: (field, visible) =>
      set(({ manualCreateFields: fields }) => ({ manualCreateFields: withField(fields, field, visible) })),
    setQuickCreateFieldVisible: (field, visible) =>
      set(({ quickCreateFields: fields }) => ({ quickCreateFields: withField(fields, field, visible) })),
  }),
  {
    name: 'quorvel_issue_create_settings',
    partialize: ({ manualCreateFields, quickCreateFields }) => ({ manualCreateFields, quickCreateFields }),
    merge: (stored, current) => {
      const { manualCreateFields, quickCreateFields } = recordOf(stored)
      return {
        ...current,
        manualCreateFields: readFields(manualCreateFields, current.manualCreateFields),
        quickCreateFields: readFields(quickCreateFields, current.quickCreateFields),
      }
    },
  },
)
