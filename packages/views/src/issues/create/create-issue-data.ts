import { PRIORITY_DISPLAY_ORDER } from '@quorvel/core/issues/filters/dimensions.ts'
import { ISSUE_PROPERTY_ACTOR_KINDS } from '@quorvel/core/types/actor.ts'
import type { CreateFields } from './use-create-fields.ts'

/** What the dialog for a new issue begins with. Callers give only what they know. */
export interface CreateIssueDialogData {
  status?: string
  priority?: string
  /** Null: nobody, whoever the draft names. */
  assignee_type?: string | null
  assignee_id?: string | null
  /** Null: no project, whatever the draft says. */
  project_id?: string | null
  /** A calendar day, YYYY-MM-DD. */
  due_date?: string | null
  parent_issue_id?: string
  parent_issue_identifier?: string
  /** Only counts below a parent. */
  stage?: number
}

type Given = Readonly<Record<string, unknown>>

export const textOf = (value: unknown): string | undefined =>
  typeof value === 'string' && value !== '' ? value : undefined

/** The fields for which the caller's values stand in place of the draft's. */
export function givenFields(data: Given = {}): Partial<CreateFields> {
  const status = textOf(data['status'])
  const priority = PRIORITY_DISPLAY_ORDER.find((known) => known === data['priority'])
  const dueDate = textOf(data['due_date'])
  const assigneeType = ISSUE_PROPERTY_ACTOR_KINDS.find((kind) => kind === data['assignee_type'])
  const assigneeId = textOf(data['assignee_id'])
  return {
    ...(status && { status }),
    ...(priority && { priority }),
    ...(dueDate && { dueDate }),
    ...(('assignee_type' in data || 'assignee_id' in data) && {
      assignee: assigneeType && assigneeId ? { type: assigneeType, id: assigneeId } : null,
    }),
    ...('project_id' in data && { projectId: textOf(data['project_id']) ?? null }),
  }
}
