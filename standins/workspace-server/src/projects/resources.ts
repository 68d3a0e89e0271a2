/*
 * Checks and stores the resources of a project, such as a repository or a local directory.
 * addResource reads the input and passes it through checkResource, which refuses worktree mode
 * unless the named machine supports it, then inserts the row together with the project's update
 * news. Rows keep the project's id as parent_id, and showResource renames it to project_id for
 * output.
 */
import type { ProjectResource } from '@quorvel/core/types/project.ts'
import type { WorkspaceCall } from '../engine/call.ts'
import { oneOf, readFields, record } from '../engine/fields.ts'
import { records, type Stored } from '../engine/records.ts'
import { refuse } from '../engine/refusal.ts'
import type { Store } from '../engine/store.ts'
import { insert } from '../engine/write.ts'
import { runtimes } from '../families/runtimes.ts'

export const projectNews = ({ id }: { id: string }) => [{ type: 'project:updated', payload: { project_id: id } }]

type Resource = Stored & { parent_id: string } & Pick<ProjectResource, 'resource_type' | 'resource_ref'>
export const resources = records<Resource>('project_resource', 'resource')
export const showResource = ({ parent_id, ...resource }: Resource) => ({ ...resource, project_id: parent_id })
export const resourceFields = { resource_ref: record }

/** Only machines that support worktrees can give each run its own copy of the repository. */
export function checkResource<Fields extends Record<string, unknown>>(store: Store, fields: Fields): Fields {
  // Without a resource_ref both values are undefined, so the mode test below passes and the fields
  // come back unchanged.
  const { daemon_id: daemonId, execution_mode: mode } = (fields['resource_ref'] ??
    {}) as ProjectResource['resource_ref']
  // One runtime must meet both conditions: a capable machine with another daemon_id doesn't help.
  // Missing metadata, or capabilities that aren't an array, count as no support.
  const isAble = runtimes.list(store).some(({ daemon_id, metadata }) => {
    const capabilities = metadata?.['capabilities']
    return daemon_id === daemonId && Array.isArray(capabilities) && capabilities.includes('local-worktree-v1')
  })
  if (mode === 'worktree' && !isAble)
    refuse(422, 'This machine must be updated before runs can work in a separate copy.', {
      code: 'worktree_unsupported',
    })
  return fields
}

export function addResource(call: WorkspaceCall, project: { id: string }, input: Record<string, unknown>): Resource {
  const fields = { resource_type: oneOf('github_repo', 'local_directory'), ...resourceFields }
  const given = checkResource(call.store, readFields(fields, input, true)) as unknown as Pick<
    Resource,
    'resource_type' | 'resource_ref'
  >
  const place = { workspace_id: call.workspace.id, parent_id: project.id }
  // place is spread last, so the workspace and the parent come from the call and the project,
  // whatever given holds.
  return insert<Resource>(call, resources, { ...given, ...place }, () => projectNews(project))
}
