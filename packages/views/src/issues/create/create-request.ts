import type { IssueCreateInput } from '@quorvel/core/api/endpoints/issue-create.ts'
import type { IssueDraft } from '@quorvel/core/drafts/issue-draft.ts'
import { uploadedAttachments } from '@quorvel/core/drafts/draft-uploads.ts'
import { contentReferencesAttachment } from '../../editor/attachments/standalone-attachments.ts'
import type { CreateFields } from './use-create-fields.ts'

export interface CreatePlace {
  parentId: string | null
  /** The stage among the parent's sub-issues. Ignored without a parent. */
  stage: number | null
}

/** Returns the request that creates the issue. Empty fields are omitted. */
export function createRequest(
  { manual, shared }: Pick<IssueDraft, 'manual' | 'shared'>,
  fields: CreateFields,
  { parentId, stage }: CreatePlace,
): IssueCreateInput {
  const description = manual.description.trim()
  // Omits files that the user has removed from the text again.
  const files = uploadedAttachments(shared.attachments).filter((file) => contentReferencesAttachment(description, file))
  const properties = Object.entries(fields.properties).filter(([, value]) => value !== undefined && value !== null)
  return {
    title: manual.title.trim(),
    status: fields.status,
    priority: fields.priority,
    ...(description && { description }),
    ...(fields.assignee && { assignee_type: fields.assignee.type, assignee_id: fields.assignee.id }),
    ...(fields.startDate && { start_date: fields.startDate }),
    ...(fields.dueDate && { due_date: fields.dueDate }),
    ...(files.length > 0 && { attachment_ids: files.map(({ id }) => id) }),
    ...(fields.labelIds.length > 0 && { label_ids: [...fields.labelIds] }),
    ...(properties.length > 0 && { properties: Object.fromEntries(properties) }),
    ...(parentId && { parent_issue_id: parentId, ...(stage !== null && { stage }) }),
    ...(fields.projectId && { project_id: fields.projectId }),
  }
}
