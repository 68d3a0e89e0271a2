/*
 * Builds the client calls for workspace labels and for the labels attached to issues, agents and
 * skills. A call pairs a route template with the values for it and hands both to the `read`,
 * `create` or `send` that `callsOf` makes from `http`. Where the answer matters, a schema goes
 * along, with either an empty list as the fallback or an error message. No labels are kept here
 * between calls.
 */
import { z } from 'zod'
import type { WorkspaceLabel } from '../../types/issue.ts'
import type { Http } from '../http.ts'
import { maybe, record, text } from './fields.ts'
import { callsOf, orElse, orFail } from './shapes.ts'

/**
 * `id` is a plain `z.string()`, so one label without a string id makes the whole `z.array` around
 * it fail to parse.
 */
const WorkspaceLabelSchema: z.ZodType<WorkspaceLabel> = record({ id: z.string(), name: text, color: text })
export const ResourceLabelsResponseSchema = record({ labels: z.array(WorkspaceLabelSchema) })
/**
 * `issue_revision` is specific to issues and may be missing, so callers must cope without it.
 */
const IssueLabelsResponseSchema = record({
  labels: z.array(WorkspaceLabelSchema),
  issue_revision: maybe(z.number()),
})
/**
 * The fallback has the shape of a real answer, so callers can read `.labels` without a check.
 */
const labels = orElse(ResourceLabelsResponseSchema, { labels: [] })
const issueLabels = orFail(IssueLabelsResponseSchema, 'Invalid issue labels response')

/** Other records that can have labels. */
export type LabelledResource = 'agent' | 'skill'

/**
 * An update can send a single field, such as `{ color }`. `createLabel` intersects this with a
 * `Pick`, so there `name` and `color` are only as optional as in `WorkspaceLabel`.
 */
export type LabelInput = Partial<Pick<WorkspaceLabel, 'name' | 'color' | 'description'>>

export function labelsEndpoints(http: Http) {
  const { create, read, send } = callsOf(http)
  return {
    /** The labels for one kind of record. */
    listLabels: (resourceType: NonNullable<WorkspaceLabel['resource_type']>) =>
      read('GET /api/labels', labels, { query: { resource_type: resourceType } }),

    createLabel: (data: LabelInput & Pick<WorkspaceLabel, 'name' | 'color' | 'resource_type'>) =>
      create('POST /api/labels', orFail(WorkspaceLabelSchema, 'Invalid label response'), { body: data }),

    updateLabel: (id: string, data: LabelInput) => send('PATCH /api/labels/:id', { id, body: data }),

    deleteLabel: (id: string) => send('DELETE /api/labels/:id', { id }),

    listIssueLabels: (issueId: string) => read('GET /api/issues/:id/labels', issueLabels, { id: issueId }),

    attachLabel: (issueId: string, labelId: string) =>
      read('POST /api/issues/:id/labels', issueLabels, { id: issueId, body: { label_id: labelId } }),

    detachLabel: (issueId: string, labelId: string) =>
      read('DELETE /api/issues/:id/labels/:labelId', issueLabels, { id: issueId, labelId }),

    // The three resource calls test only for 'agent' and send any other type to the skills route.
    // A third member of `LabelledResource` would still compile and go there too, so extend the
    // conditions together with the type.
    listLabelsForResource: (type: LabelledResource, id: string) =>
      read(type === 'agent' ? 'GET /api/agents/{id}/labels' : 'GET /api/skills/{id}/labels', labels, { id }),

    attachLabelToResource: (type: LabelledResource, id: string, labelId: string) =>
      read(type === 'agent' ? 'POST /api/agents/{id}/labels' : 'POST /api/skills/{id}/labels', labels, {
        id,
        body: { label_id: labelId },
      }),

    detachLabelFromResource: (type: LabelledResource, id: string, labelId: string) =>
      read(
        type === 'agent' ? 'DELETE /api/agents/{id}/labels/{labelId}' : 'DELETE /api/skills/{id}/labels/{labelId}',
        labels,
        { id, labelId },
      ),
  }
}
