/*
 * Reads and saves one settings document per workspace, with this device's store as the source
 * until a document has been saved. The query's data passes through the schemas, where a bad field
 * falls back without affecting the others. The update hook merges a patch into the same source
 * that the read hook shows, then sends the complete document. Both hooks build their query from
 * the same scope constant, so an update finds the cache entry that the read fills. Without a
 * loaded entry, updates are dropped.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useCallback, useMemo } from 'react'
import { z } from 'zod'
import type { IssueViewPreference } from '../../../api/endpoints/views.ts'
import { parseWithFallback } from '../../../api/parse.ts'
import { recordOf } from '../../../lib/is-record.ts'
import { PROJECT_STATUS_ORDER } from '../../../projects/project-vocabulary.ts'
import type { ProjectStatus } from '../../../types/project.ts'
import { useUpdateIssueViewPreference } from '../../mutations/view-preference.ts'
import { issueViewPreferenceOptions } from '../../queries/issue-views.ts'
import { useSidebarTreeStore } from '../../stores/sidebar-tree-store.ts'
import { SORT_FIELDS, type IssueSortField } from '../../stores/view-state.ts'
import {
  DEFAULT_SIDEBAR_ISSUE_SETTINGS,
  DEFAULT_SIDEBAR_PROJECT_SETTINGS,
  type SidebarIssueSettings,
  type SidebarProjectSettings,
} from './settings.ts'

export const SIDEBAR_PROJECTS_SCOPE = { scope_type: 'sidebar_projects' }

export interface SidebarProjectPrefs {
  projectSettings: SidebarProjectSettings
  issueSettings: SidebarIssueSettings
  /** Ids of folders and projects, and the id for the row without a project. */
  projectOrder: string[]
}

/**
 * A missing or invalid value is replaced here and doesn't fail the object around it.
 */
const orElse = <Value>(schema: z.ZodType<Value>, instead: Value) => schema.catch(instead)
const texts = z.array(z.string())
const projectDefaults = DEFAULT_SIDEBAR_PROJECT_SETTINGS
const issueDefaults = DEFAULT_SIDEBAR_ISSUE_SETTINGS
/**
 * Any text that starts with "property:" passes, such as "property:size". Whether such a property
 * exists isn't checked.
 */
const isSortField = (value: unknown) =>
  typeof value === 'string' && (SORT_FIELDS.some((field) => field === value) || value.startsWith('property:'))
const isProjectStatus = (value: string): value is ProjectStatus => PROJECT_STATUS_ORDER.some((known) => known === value)

const ProjectSettingsSchema = z.object({
  ordering: orElse(z.enum(['manual', 'name', 'updated', 'created']), projectDefaults.ordering),
  // Unknown statuses from a newer version are dropped. An empty list is valid.
  statuses: orElse(
    texts.transform((statuses) => statuses.filter(isProjectStatus)),
    projectDefaults.statuses,
  ),
  onlyMine: orElse(z.boolean(), projectDefaults.onlyMine),
  showCount: orElse(z.boolean(), projectDefaults.showCount),
  showNoProject: orElse(z.boolean(), projectDefaults.showNoProject),
  minimalIcons: orElse(z.boolean(), projectDefaults.minimalIcons),
})

/**
 * In `hiddenStatuses`, null is a valid value of its own and differs from an empty list. Only a
 * missing or malformed value gets the default.
 */
const IssueSettingsSchema = z.object({
  sortBy: orElse(z.custom<IssueSortField>(isSortField), issueDefaults.sortBy),
  sortDirection: orElse(z.enum(['asc', 'desc']), issueDefaults.sortDirection),
  hiddenStatuses: orElse(texts.nullable(), issueDefaults.hiddenStatuses),
  assignee: orElse(z.enum(['anyone', 'me', 'my_agents', 'me_and_my_agents']), issueDefaults.assignee),
  showSubIssues: orElse(z.boolean(), issueDefaults.showSubIssues),
})

/**
 * The two settings objects have no fallback as a whole, so `recordOf` runs first to let values
 * such as 7 or null end up as defaults. One entry in `order` that isn't a string resets the entire
 * order.
 */
const PrefsDocumentSchema = z.object({
  projects: z.preprocess(recordOf, ProjectSettingsSchema),
  issues: z.preprocess(recordOf, IssueSettingsSchema),
  order: texts.catch([]),
})
/**
 * Stands in if the document itself can't be parsed, for example if it is a plain string.
 */
const EMPTY_PREFS = { projects: projectDefaults, issues: issueDefaults, order: [] }

/** Parses the stored document, which may come from an older or newer version. */
export function sidebarProjectPrefsFromDoc(doc: unknown): SidebarProjectPrefs {
  const { projects, issues, order } = parseWithFallback(doc, PrefsDocumentSchema, EMPTY_PREFS, {
    endpoint: 'issue-view-preferences:sidebar_projects',
  })
  return { projectSettings: projects, issueSettings: issues, projectOrder: order }
}

/** The saved settings. Null if nothing has been saved yet. */
const savedPrefs = (stored: IssueViewPreference | undefined): SidebarProjectPrefs | null =>
  stored?.updated_at ? sidebarProjectPrefsFromDoc(stored.prefs) : null

/** The user's settings for projects in the work panel, synchronised across devices. */
export function useSidebarProjectPrefs(wsId: string): SidebarProjectPrefs & { loaded: boolean; isLoading: boolean } {
  const query = useQuery(issueViewPreferenceOptions(wsId, SIDEBAR_PROJECTS_SCOPE))
  // `loaded` can be true while the settings still come from this device, namely if the server has
  // answered but nothing has been saved.
  const { data: stored, isSuccess: loaded, isLoading } = query
  // Selects each field separately, so that other changes in the store, such as opening a row,
  // don't render this hook's users again.
  const projectSettings = useSidebarTreeStore((tree) => tree.projectSettings)
  const issueSettings = useSidebarTreeStore((tree) => tree.issueSettings)
  const projectOrder = useSidebarTreeStore((tree) => tree.projectOrder)
  // Parsing creates new objects each time. Without this memo, the result below would change on
  // every render.
  const saved = useMemo(() => savedPrefs(stored), [stored])
  return useMemo(
    () => ({ ...(saved ?? { projectSettings, issueSettings, projectOrder }), loaded, isLoading }),
    [saved, projectSettings, issueSettings, projectOrder, loaded, isLoading],
  )
}

/**
 * Settings are merged field by field, but `projectOrder` replaces the whole list.
 */
export interface SidebarProjectPrefsPatch {
  projectSettings?: Partial<SidebarProjectSettings>
  issueSettings?: Partial<SidebarIssueSettings>
  projectOrder?: string[]
}

/** Returns `update`. It does nothing until the document has loaded, because each save replaces the whole document. */
export function useUpdateSidebarProjectPrefs(wsId: string): (patch: SidebarProjectPrefsPatch) => void {
  const client = useQueryClient()
  const save = useUpdateIssueViewPreference(wsId, SIDEBAR_PROJECTS_SCOPE)
  return useCallback(
    (patch) => {
      // Reads the cache at the time of the change, so that several changes in a row are all kept.
      const { queryKey } = issueViewPreferenceOptions(wsId, SIDEBAR_PROJECTS_SCOPE)
      const state = client.getQueryState(queryKey)
      // The patch isn't queued, so a change made too early is lost.
      if (state?.status !== 'success') return
      // The first save starts from this device's settings and so carries them over to the server.
      // Later saves start from the saved document.
      const current = savedPrefs(state.data) ?? useSidebarTreeStore.getState()
      // If `onlyMine` is already true, a patch with only `showCount` saves both. A part that the
      // patch leaves out is sent unchanged.
      save({
        projects: { ...current.projectSettings, ...patch.projectSettings },
        issues: { ...current.issueSettings, ...patch.issueSettings },
        order: patch.projectOrder ?? current.projectOrder,
      })
    },
    [client, wsId, save],
  )
}
