import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useCallback, useEffect } from 'react'
import { z } from 'zod'
import { useUpdateIssueViewPreference } from '../issues/mutations/view-preference.ts'
import { issueViewPreferenceOptions } from '../issues/queries/issue-views.ts'
import { useProjectViewStore, type ProjectView } from './project-view-store.ts'

export const PROJECTS_PAGE_SCOPE = { scope_type: 'projects_page' }

const values = z.array(z.string())
const left = <Schema extends z.ZodType>(schema: Schema) => schema.optional().catch(undefined)

/** The saved copy in the view's own fields. What another version wrote and this one doesn't know is left out. */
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

/** All but the search. */
export const projectsPagePrefsOf = (view: ProjectView): Record<string, unknown> => ({
  sortField: view.sortField,
  sortDirection: view.sortDirection,
  hiddenColumns: view.hiddenColumns,
  filters: view.filters,
  layout: view.layout,
  groupBy: view.groupBy,
})

/**
 * Keeps the projects page alike on all devices of a person. Answers `save`, which the page calls after each change of the view. Until
 * the saved copy has loaded it does nothing, or a device that could not read the copy would overwrite it.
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
