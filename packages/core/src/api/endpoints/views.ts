import { z } from 'zod'
import type { Http } from '../http.ts'
import { anyRecord, lenient, number, record, text, textOrNull } from './fields.ts'
import { callsOf, onlySet, orElse, orUnknown } from './shapes.ts'

/** A saved view of issues: its filters and display settings. */
export type IssueView = z.infer<typeof IssueViewSchema>
const IssueViewSchema = record({
  id: z.string(),
  name: text,
  /** "workspace", "my" or "project". Other values count as "workspace". */
  scope_type: lenient(z.string(), 'workspace'),
  /** The project's id, if the scope is a project. */
  scope_id: textOrNull,
  scope_variant: textOrNull,
  /** "private" or "workspace". */
  visibility: lenient(z.string(), 'private'),
  owner_id: text,
  definition_version: lenient(z.number(), 1),
  query: anyRecord,
  display: anyRecord,
  /** Send it back with every change, so that a newer one isn't overwritten. */
  revision: number,
})
const IssueViewListSchema = z.array(IssueViewSchema)
/** The view is saved even if the response is invalid, so that must not look like a failure. */
const view = orUnknown(IssueViewSchema)

/** A person's settings for the view bar of one page. An empty `updated_at` means that nothing is stored. */
export type IssueViewPreference = z.infer<typeof IssueViewPreferenceSchema>
export const IssueViewPreferenceSchema = record({
  scope_type: z.string(),
  scope_id: textOrNull,
  updated_at: text,
  prefs: anyRecord,
})
const preference = orElse(IssueViewPreferenceSchema, { scope_type: '' })

export type IssueViewInput = Omit<IssueView, 'id' | 'owner_id' | 'revision'>

interface ViewScope {
  scope_type: string
  scope_id?: string | null
}

export function viewsEndpoints(http: Http) {
  const { create, read, send } = callsOf(http)
  return {
    /** With the scope "all", returns every view that the person can open. */
    listIssueViews: ({ scope_type, scope_id }: ViewScope) =>
      read('GET /api/issue-views', orElse(IssueViewListSchema, []), {
        query: { scope_type, ...onlySet({ scope_id }) },
      }),

    createIssueView: (data: IssueViewInput) => create('POST /api/issue-views', view, { body: data }),

    /** Fails with a 409 if the view has changed since `expected_revision`. */
    updateIssueView: (id: string, data: Partial<IssueViewInput> & { expected_revision: number }) =>
      read('PATCH /api/issue-views/:id', view, { id, body: data }),

    deleteIssueView: (id: string) => send('DELETE /api/issue-views/:id', { id }),

    getIssueViewPreference: ({ scope_type, scope_id }: ViewScope) =>
      read('GET /api/issue-view-preferences', preference, { query: { scope_type, ...onlySet({ scope_id }) } }),

    /** Replaces all settings of the view bar on one page. */
    putIssueViewPreference: (data: ViewScope & { prefs: Record<string, unknown> }, workspaceSlug?: string | null) =>
      read('PUT /api/issue-view-preferences', preference, { body: data, workspaceSlug }),
  }
}
