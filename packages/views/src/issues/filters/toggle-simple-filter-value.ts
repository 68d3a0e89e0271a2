/*
 * Maps the name of a built-in filter field to the store action that toggles one of its values.
 * Assignees and creators are parsed into actors first, and for assignees and projects the none
 * value has an action of its own. An unknown field, or a value that can't be parsed as an actor
 * where one is needed, changes nothing.
 */
import { parseActorValue } from '@quorvel/core/issues/filters/actor-value.ts'
import { FILTER_NONE_VALUE } from '@quorvel/core/issues/filters/dimensions.ts'
import type { IssueViewStoreActions } from '@quorvel/core/issues/stores/view-state.ts'

/** Selects or deselects a value, which must have the format of stored conditions. */
export function toggleSimpleFilterValue(act: IssueViewStoreActions, field: string, value: string): void {
  const actor = parseActorValue(value)
  switch (field) {
    case 'status':
      return act.toggleStatusFilter(value)
    case 'priority':
      return act.togglePriorityFilter(value)
    case 'assignee':
      if (value === FILTER_NONE_VALUE) return act.toggleNoAssignee()
      return actor ? act.toggleAssigneeFilter(actor) : undefined
    case 'creator':
      return actor ? act.toggleCreatorFilter(actor) : undefined
    case 'project':
      return value === FILTER_NONE_VALUE ? act.toggleNoProject() : act.toggleProjectFilter(value)
    case 'projectStatus':
      return act.toggleProjectStatusFilter(value)
    case 'label':
      return act.toggleLabelFilter(value)
    case 'relation':
      return act.toggleRelationFilter(value)
    case 'dueDate':
      return act.toggleDueDateFilter(value)
    default:
      return undefined
  }
}
