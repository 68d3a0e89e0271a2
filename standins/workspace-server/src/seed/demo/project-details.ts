/*
 * Enriches projects that are already stored, so it can run only once their ids are on the shelves.
 * It first writes the repository list to the workspace, then sets priorities and start dates, then
 * creates one more project and links repositories to the projects as resources. The new project
 * comes before the links because the last link needs its id. Dates are counted from the given
 * time.
 */
import type { Call } from '../../engine/call.ts'
import { workspaces } from '../../engine/people.ts'
import { change, insert } from '../../engine/write.ts'
import { addMembers, projects as projectTable, type StoredProject } from '../../projects/projects.ts'
import { resources } from '../../projects/resources.ts'
import type { Cast } from './cast.ts'
import type { Shelves } from './shelves.ts'

const DAY = 86_400_000

const repositories = {
  app: { url: 'https://github.com/larkfield/app', description: 'The app that technicians carry' },
  sync: { url: 'https://github.com/larkfield/sync-engine', description: 'What happens without a network' },
  office: { url: 'https://github.com/larkfield/office', description: 'Dispatch, billing and reports' },
  portal: { url: 'git@code.larkfield.example:web/portal.git', description: 'Where customers see their visits' },
}

/** Adds repositories, priorities and dates to the projects, and a project that an agent leads. */
export function addProjectDetails(call: Call, cast: Cast, { projects }: Shelves, now: Date): void {
  const { store, workspace } = call
  // Negative counts lie in the past. The slice keeps just the UTC date: -30 from 31 March gives 1
  // March.
  const day = (days: number) => new Date(now.getTime() + days * DAY).toISOString().slice(0, 10)
  change({ store }, workspaces, workspace.id, { fields: () => ({ repos: Object.values(repositories) }) })

  for (const [id, priority, start] of [
    [projects.offline, 'urgent', -62],
    [projects.mobile, 'high', -55],
    [projects.billing, 'medium', -30],
    [projects.dispatch, 'medium', -48],
  ] as const)
    change(call, projectTable, id, { fields: () => ({ priority, start_date: day(start) }) })

  // The new project shares the workflow of the mobile project. If that project isn't found, the
  // empty object leaves the id undefined instead of throwing.
  const { workflow_id: workflowId } = projectTable.find(store, projects.mobile) ?? {}
  const portal = insert<StoredProject>(call, projectTable, {
    workspace_id: workspace.id,
    title: 'Customer portal',
    icon: '🪟',
    status: 'paused',
    description: 'Customers look up their next visit without a call. On hold until the new app is out.',
    priority: 'low',
    lead_type: 'agent',
    lead_id: cast.actor('atlas').id,
    visibility: 'workspace',
    workflow_id: workflowId,
  })
  addMembers(call, portal, [call.userId])

  // Each link is a row of its own, so two projects can share a repository, as they do with sync
  // and office. The ref key is left out entirely when no ref is given.
  const attach = (projectId: string, { url }: { url: string }, ref?: string) =>
    insert(call, resources, {
      workspace_id: workspace.id,
      parent_id: projectId,
      resource_type: 'github_repo',
      resource_ref: { url, ...(ref && { ref }) },
    })
  attach(projects.mobile, repositories.app, 'release/5.0')
  attach(projects.mobile, repositories.sync)
  attach(projects.offline, repositories.sync)
  attach(projects.dispatch, repositories.office)
  attach(projects.billing, repositories.office)
  attach(portal.id, repositories.portal)
}
