/*
 * Holds which details the rows of sub-issues show: a map of flags for built-in properties and a
 * list of ids for custom ones. The toggles replace these values instead of editing them, so
 * subscribers see a new reference. Just these two values are stored, and `merge` rebuilds them
 * from whatever was stored before.
 */
import { isRecord, recordOf } from '../../lib/is-record.ts'
import { toggled } from '../../lib/toggled.ts'
import { createDeviceStore } from '../../platform/device-store.ts'

/**
 * The flag types and `merge` derive from this list, so a key added here also needs a value in
 * `everything`.
 */
export const SUB_ISSUE_ROW_PROPERTY_KEYS = ['priority', 'labels', 'childProgress', 'dueDate', 'assignee'] as const
export type SubIssueRowProperty = (typeof SUB_ISSUE_ROW_PROPERTY_KEYS)[number]
export type SubIssueRowProperties = Readonly<Record<SubIssueRowProperty, boolean>>

interface SubIssueDisplayState {
  /** What rows of sub-issues show in addition to the status and title. */
  rowProperties: SubIssueRowProperties
  /** The ids of custom properties that are shown too. */
  rowPropertyIds: readonly string[]
  toggleRowProperty: (key: SubIssueRowProperty) => void
  toggleRowPropertyId: (id: string) => void
}

const everything: SubIssueRowProperties = {
  priority: true,
  labels: true,
  childProgress: true,
  dueDate: true,
  assignee: true,
}

/** How lists of sub-issues are displayed. The settings apply to all issues. */
export const useSubIssueDisplayStore = createDeviceStore<SubIssueDisplayState>(
  (set) => ({
    rowProperties: everything,
    rowPropertyIds: [],
    toggleRowProperty: (key) =>
      set(({ rowProperties }) => ({ rowProperties: { ...rowProperties, [key]: !rowProperties[key] } })),
    toggleRowPropertyId: (id) => set(({ rowPropertyIds }) => ({ rowPropertyIds: toggled(rowPropertyIds, id) })),
  }),
  {
    name: 'quorvel_sub_issue_display',
    partialize: ({ rowProperties, rowPropertyIds }) => ({ rowProperties, rowPropertyIds }),
    merge: (stored, initial) => {
      const { rowProperties: flags, rowPropertyIds: ids } = recordOf(stored)
      // Only a stored `false` hides a property. After `{ labels: false }` the other four are
      // shown, as is a property that the stored data doesn't know yet.
      const isShown = (key: SubIssueRowProperty) => !isRecord(flags) || flags[key] !== false
      return {
        ...initial,
        rowProperties: Object.fromEntries(
          SUB_ISSUE_ROW_PROPERTY_KEYS.map((key) => [key, isShown(key)]),
        ) as SubIssueRowProperties,
        rowPropertyIds: Array.isArray(ids) ? ids.filter((id) => typeof id === 'string') : [],
      }
    },
  },
)
