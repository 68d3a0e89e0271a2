import type { Property } from '../api/endpoints/catalog.ts'
import type { Issue } from '../types/issue.ts'

type Parent = Pick<Issue, 'id' | 'assignee_type' | 'assignee_id' | 'project_id'> & { identifier?: string }

/** Default values for a new sub-issue. The server doesn't copy any of them from the parent. */
export const subIssueCreateDefaults = (parent: Parent) => ({
  parent_issue_id: parent.id,
  ...(parent.identifier && { parent_issue_identifier: parent.identifier }),
  ...(parent.project_id && { project_id: parent.project_id }),
  ...(parent.assignee_type &&
    parent.assignee_id && { assignee_type: parent.assignee_type, assignee_id: parent.assignee_id }),
})

/** Fields that can be copied from the parent. */
export type ParentField = 'priority' | 'labels' | 'start_date' | 'due_date' | `property:${string}`

type CopiedFields = Partial<Pick<Issue, 'priority' | 'start_date' | 'due_date' | 'properties'>> & {
  label_ids?: string[]
}

const isFilled = (value: unknown) =>
  value !== undefined && value !== null && value !== '' && !(Array.isArray(value) && value.length === 0)

/** Active custom properties for which the parent has a value. */
export const copyableParentProperties = (parent: Pick<Issue, 'properties'>, catalog: readonly Property[]): Property[] =>
  catalog.filter(({ id, archived }) => !archived && isFilled(parent.properties?.[id]))

/** The selected values, cloned so that they aren't shared with the parent. */
export function copyParentIssueFields(
  parent: Pick<Issue, 'priority' | 'labels' | 'start_date' | 'due_date' | 'properties'>,
  fields: readonly ParentField[],
  catalog: readonly Property[],
): CopiedFields {
  const has = (field: ParentField) => fields.includes(field)
  const properties = copyableParentProperties(parent, catalog).filter(({ id }) => has(`property:${id}`))
  return {
    ...(has('priority') && { priority: parent.priority }),
    ...(has('labels') && { label_ids: (parent.labels ?? []).map(({ id }) => id) }),
    ...(has('start_date') && parent.start_date && { start_date: parent.start_date }),
    ...(has('due_date') && parent.due_date && { due_date: parent.due_date }),
    ...(properties.length > 0 && {
      properties: Object.fromEntries(properties.map(({ id }) => [id, structuredClone(parent.properties?.[id])])),
    }),
  }
}
