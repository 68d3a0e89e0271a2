import { z } from 'zod'
import type { Comment } from '../../types/comment.ts'
import type { Http } from '../http.ts'
import { anyRecord, flag, lenient, listOf, maybe, number, record, text } from './fields.ts'
import { asItIs, callsOf, orElse, orFail, orIfMissing } from './shapes.ts'

/** A custom property of a workspace's issues. An issue's `properties` holds the value under this id. */
export type Property = z.infer<typeof PropertySchema>
const PropertySchema = record({
  id: z.string(),
  name: text,
  description: text,
  /** An icon's key, or empty. */
  icon: text,
  type: lenient(z.string(), 'text'),
  /** The options are in display order. */
  config: lenient(record({ options: listOf(record({ id: z.string(), name: text, color: text })) }), { options: [] }),
  archived: flag,
  /** The number of issues that use the property. It is 0 unless the request asked for usage. */
  usage_count: number,
  updated_at: text,
})
export const ListPropertiesResponseSchema = record({ properties: z.array(PropertySchema) })
const property = orFail(PropertySchema, 'Invalid property response')

/** All custom property values of an issue. */
export const IssuePropertiesResponseSchema = record({ properties: anyRecord, issue_revision: maybe(z.number()) })
const issueProperties = orElse(IssuePropertiesResponseSchema, {})

/** A saved prompt that can be run on issues. */
export type QuickAction = z.infer<typeof QuickActionSchema>
const QuickActionSchema = record({
  id: z.string(),
  name: text,
  description: maybe(z.string()),
  prompt: text,
  /** "public" or "private". */
  visibility: text,
  /** "agent", "squad", or empty for an action without a target. */
  assignee_type: text,
  assignee_id: text,
  target_name: maybe(z.string()),
  target_missing: maybe(z.boolean()),
  target_public: maybe(z.boolean()),
  /** Users are only offered actions with the status "active". */
  status: lenient(z.string(), 'active'),
  use_count: number,
  updated_at: text,
})
export const ListQuickActionsResponseSchema = record({ quick_actions: z.array(QuickActionSchema) })
const quickAction = orFail(QuickActionSchema, 'Invalid quick action response')

export type PropertyInput = Partial<Pick<Property, 'name' | 'description' | 'icon' | 'config' | 'archived'>>
export type QuickActionInput = Partial<
  Pick<QuickAction, 'name' | 'description' | 'prompt' | 'visibility' | 'assignee_type' | 'assignee_id' | 'status'>
>

export function catalogEndpoints(http: Http) {
  const { create, read, send } = callsOf(http)
  return {
    /** Request the usage counts only to show them: the server reads every issue for that. */
    listProperties: (includeArchived = false, options: { includeUsage?: boolean } = {}) => {
      const none = { properties: [] }
      const asked = read('GET /api/properties', orElse(ListPropertiesResponseSchema, none), {
        query: {
          include_archived: includeArchived || undefined,
          include_usage: options.includeUsage ? undefined : false,
        },
      })
      return orIfMissing(asked, none)
    },

    createProperty: (data: PropertyInput & Pick<Property, 'name' | 'type'>) =>
      create('POST /api/properties', property, { body: data }),

    updateProperty: (id: string, data: PropertyInput) => send('PATCH /api/properties/:id', { id, body: data }),

    setIssueProperty: (issueId: string, propertyId: string, value: unknown) =>
      read('PUT /api/issues/{id}/properties/{propertyId}', issueProperties, {
        id: issueId,
        propertyId,
        body: { value },
      }),

    unsetIssueProperty: (issueId: string, propertyId: string) =>
      read('DELETE /api/issues/{id}/properties/{propertyId}', issueProperties, { id: issueId, propertyId }),

    listQuickActions: (options: { includeArchived?: boolean } = {}) => {
      const none = { quick_actions: [] }
      const asked = read('GET /api/quick-actions', orElse(ListQuickActionsResponseSchema, none), {
        query: { include_archived: options.includeArchived === true || undefined },
      })
      return orIfMissing(asked, none)
    },

    createQuickAction: (data: QuickActionInput) => create('POST /api/quick-actions', quickAction, { body: data }),

    updateQuickAction: (id: string, data: QuickActionInput) =>
      read('PATCH /api/quick-actions/:id', quickAction, { id, body: data }),

    deleteQuickAction: (id: string) => send('DELETE /api/quick-actions/:id', { id }),

    /** Posts the action's prompt as a comment, which starts the agent. */
    runQuickAction: (issueId: string, quickActionId: string) =>
      create('POST /api/issues/:id/quick-actions/:quickActionId/run', asItIs<Comment>(), {
        id: issueId,
        quickActionId,
      }),
  }
}
