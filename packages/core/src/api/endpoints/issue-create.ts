import type { Issue } from '../../types/issue.ts'
import type { Http } from '../http.ts'
import { readServerConfig } from './session.ts'

export type IssueCreateInput = Pick<Issue, 'title'> &
  Partial<
    Pick<
      Issue,
      | 'description'
      | 'status'
      | 'priority'
      | 'assignee_type'
      | 'assignee_id'
      | 'start_date'
      | 'due_date'
      | 'parent_issue_id'
      | 'stage'
      | 'project_id'
      | 'properties'
    >
  > & { attachment_ids?: string[]; label_ids?: string[] }

/** The ids of the custom properties that a new issue is created with. */
export const requestedIssueCreateProperties = ({ properties }: Pick<Partial<Issue>, 'properties'>): string[] =>
  Object.entries(properties ?? {}).flatMap(([id, value]) => (value === null || value === undefined ? [] : [id]))

/**
 * Creates an issue through `create`, and fails unless its custom properties are saved too. Older servers silently drop
 * the properties, so the server is first asked whether it supports them, and its response must contain them.
 */
export async function createWithProperties(http: Http, input: IssueCreateInput, create: () => Promise<Issue>) {
  const requested = requestedIssueCreateProperties(input)
  if (requested.length && !(await readServerConfig(http)).issue_create_properties_supported)
    throw new Error(
      'This server version does not support atomic custom properties on issue creation. Update the server before creating this issue.',
    )
  const issue = await create()
  assertIssueCreatePropertiesSnapshot(issue, requested)
  return issue
}

function assertIssueCreatePropertiesSnapshot(issue: Issue, requested: string[]): void {
  if (requested.every((id) => Object.hasOwn(issue.properties ?? {}, id))) return
  throw new Error(
    `Issue ${issue.identifier || issue.id} was created, but the server did not confirm its custom properties. Review the issue before retrying.`,
  )
}
