import type { ProjectResource } from '@quorvel/core/types/project.ts'
import type { WorkspaceCall } from '../engine/call.ts'
import { oneOf, readFields, record } from '../engine/fields.ts'
import { records, type Stored } from '../engine/records.ts'
import { insert } from '../engine/write.ts'

export const projectNews = ({ id }: { id: string }) => [{ type: 'project:updated', payload: { project_id: id } }]

type Resource = Stored & { parent_id: string } & Pick<ProjectResource, 'resource_type' | 'resource_ref'>
export const resources = records<Resource>('project_resource', 'resource')
export const showResource = ({ parent_id, ...resource }: Resource) => ({ ...resource, project_id: parent_id })
export const resourceFields = { resource_ref: record }

export function addResource(call: WorkspaceCall, project: { id: string }, input: Record<string, unknown>): Resource {
  const fields = { resource_type: oneOf('github_repo', 'local_directory'), ...resourceFields }
  const given = readFields(fields, input, true) as Pick<Resource, 'resource_type' | 'resource_ref'>
  const place = { workspace_id: call.workspace.id, parent_id: project.id }
  return insert<Resource>(call, resources, { ...given, ...place }, () => projectNews(project))
}
