import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useCallback, useEffect } from 'react'
import { z } from 'zod'
import { useUpdateIssueViewPreference } from '../issues/mutations/view-preference.ts'
import { issueViewPreferenceOptions } from '../issues/queries/issue-views.ts'
import { useProjectViewStore, type ProjectView } from './project-view-store.ts'

export const PROJECTS_PAGE_SCOPE = { scope_type: 'projects_page' }

const values = z.array(z.string())
const left = <Schema extends z.ZodType>(schema: Schema) => schema.optional().catch(undefined)

/** The saved settings. Unknown values from another version are dropped. */
const SavedViewSchema = z.object({
  sortField: left(
    z.enum(['name', 'priority', 'status', 'progress', 'start_date', 'due_date', 'last_activity', 'created']),
  ),
  sortDirection: left(z.enum(['asc', 'desc'])),
  hiddenColumns: left(values),
  filters: left(z.object({ statuses: values.catch([]), priorities: values.catch([]), leads: values.catch([]) })),
  layout: left(z.enum(['table', 'board'])),
  groupBy: left(z.enum(['status', 'priority', 'lead', 'folder'])),
})

export const projectsPagePrefsFromDoc = (prefs: unknown): Partial<ProjectView> =>
  Object.fromEntries(Object.entries(SavedViewSchema.catch({}).parse(prefs)).filter(([, value]) => value !== undefined))

/** All settings except the search text. */
export const projectsPagePrefsOf = (view: ProjectView): Record<string, unknown> => ({
  sortField: view.sortField,
  sortDirection: view.sortDirection,
  hiddenColumns: view.hiddenColumns,
  filters: view.filters,
  layout: view.layout,
  groupBy: view.groupBy,
})

/**
 * Synchronises the projects page's settings across a person's devices. Returns `save`, to be called after each change.
 * It does nothing until the saved settings have loaded, because it would otherwise overwrite them.
 */
export function useProjectsPagePrefsSync(ws: string): () => void {
  const client = useQueryClient()
  const { data: doc } = useQuery(issueViewPreferenceOptions(ws, PROJECTS_PAGE_SCOPE))
  const write = useUpdateIssueViewPreference(ws, PROJECTS_PAGE_SCOPE)
  const saved = doc?.updated_at ? doc.prefs : undefined
  useEffect(() => {
    if (saved) useProjectViewStore.setState(projectsPagePrefsFromDoc(saved))
  }, [saved])
  return useCallback(() => {
    const { queryKey } = issueViewPreferenceOptions(ws, PROJECTS_PAGE_SCOPE)
    if (client.getQueryData(queryKey)) write(projectsPagePrefsOf(useProjectViewStore.getState()))
  }, [client, ws, write])
}
