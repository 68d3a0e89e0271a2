import { z } from 'zod'
import type { Http } from '../http.ts'
import { anyRecord, lenient, number, record, text, textOrNull } from './fields.ts'
import { callsOf, onlySet, orElse, orUnknown } from './shapes.ts'

/** A saved look at issues: which, and how they are shown. */
export type IssueView = z.infer<typeof IssueViewSchema>
export const IssueViewSchema = record({
  id: z.string(),
  name: text,
  /** "workspace", "my" or "project"; anything else is read as "workspace". */
  scope_type: lenient(z.string(), 'workspace'),
  /** The project, where the scope is one. */
  scope_id: textOrNull,
  scope_variant: textOrNull,
  /** "private" or "workspace". */
  visibility: lenient(z.string(), 'private'),
  owner_id: text,
  definition_version: lenient(z.number(), 1),
  query: anyRecord,
  display: anyRecord,
  /** Sent back with every change, so that none is made over a newer one. */
  revision: number,
})
const IssueViewListSchema = z.array(IssueViewSchema)
/** A view that was saved must not read as a failure because its answer can't be used. */
const view = orUnknown(IssueViewSchema)

/** How a person has set up the view bar of one place. An empty `updated_at` says that nothing is stored. */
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
  const { read, send } = callsOf(http)
  return {
    /** Of scope "all", every view that the person can open. */
    listIssueViews: ({ scope_type, scope_id }: ViewScope) =>
      read('GET /api/issue-views', orElse(IssueViewListSchema, []), {
        query: { scope_type, ...onlySet({ scope_id }) },
      }),

    createIssueView: (data: IssueViewInput) => read('POST /api/issue-views', view, { body: data }),

    /** Refused with 409 when the view has changed since `expected_revision`. */
    updateIssueView: (id: string, data: Partial<IssueViewInput> & { expected_revision: number }) =>
      read('PATCH /api/issue-views/:id', view, { id, body: data }),

    deleteIssueView: (id: string) => send('DELETE /api/issue-views/:id', { id }),

    getIssueViewPreference: ({ scope_type, scope_id }: ViewScope) =>
      read('GET /api/issue-view-preferences', preference, { query: { scope_type, ...onlySet({ scope_id }) } }),

    /** Takes the whole document. */
    putIssueViewPreference: (data: ViewScope & { prefs: Record<string, unknown> }, workspaceSlug?: string | null) =>
      read('PUT /api/issue-view-preferences', preference, { body: data, workspaceSlug }),
  }
}
