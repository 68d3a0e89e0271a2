import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { createDeviceStore } from '@quorvel/core/platform/device-store.ts'

export const CREATE_FIELDS = ['status', 'priority', 'assignee', 'labels', 'project', 'due_date', 'start_date'] as const
export type CreateField = (typeof CREATE_FIELDS)[number]

interface IssueCreateSettings {
  manualCreateFields: readonly CreateField[]
  quickCreateFields: readonly CreateField[]
  setManualCreateFieldVisible: (field: CreateField, visible: boolean) => void
  setQuickCreateFieldVisible: (field: CreateField, visible: boolean) => void
}

const withField = (fields: readonly CreateField[], field: CreateField, visible: boolean) =>
  CREATE_FIELDS.filter((known) => (known === field ? visible : fields.includes(known)))

const readFields = (stored: unknown, otherwise: readonly CreateField[]) =>
  Array.isArray(stored) ? CREATE_FIELDS.filter((field) => stored.includes(field)) : otherwise

/** The fields that somebody always wants to see for a new issue. The others stay within reach. */
export const useIssueCreateSettingsStore = createDeviceStore<IssueCreateSettings>(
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
      const { manualCreateFields, quickCreateFields } = isRecord(stored) ? stored : {}
      return {
        ...current,
        manualCreateFields: readFields(manualCreateFields, current.manualCreateFields),
        quickCreateFields: readFields(quickCreateFields, current.quickCreateFields),
      }
    },
  },
)
