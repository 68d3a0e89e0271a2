/*
 * Checks the project calls of the API as one ordered scenario. Each entry names a method, builds
 * its arguments from the shared context and usually gives the expected result; a name in fourth
 * place makes that result readable later through kept. Totals depend on earlier entries: one
 * member becomes two once Ana is added, and the single resource is counted before it is deleted.
 * Moving the issue into the project as done is what gives the activity and the progress of 1 out
 * of 1 something to show.
 */
import { aList, type At, aText, has, includes, line } from './line.ts'

/**
 * Works only in entries after createProject, whose result is kept as 'project'.
 */
const project = ({ kept }: At) => kept('project').id
/**
 * Serves as both the argument and the expected result of createProjectResource, so the two can't
 * drift apart.
 */
const resource = { resource_type: 'github_repo', resource_ref: { url: 'https://code.example/app' } } as const

/** The members, repositories and activity of a project. */
export const projects = [
  line('createProject', () => [{ title: 'North', visibility: 'private' }], has({ title: 'North' }), 'project'),
  line('listProjectMembers', (at) => [project(at)], has({ members: [has({ user_id: aText })], total: 1 })),
  line(
    'addProjectMembers',
    async (at) => {
      // Ana has to join the workspace first, because her user id is looked up in its member list.
      await at.join('Ana', 'member')
      const ana = (await at.api.listMembers(at.workspace.id)).find(({ name }) => name === 'Ana')
      return [project(at), [ana!.user_id]]
    },
    has({ total: 2 }),
  ),
  line('removeProjectMember', async (at) => {
    // Picks the member who isn't the caller, which is Ana after the entry above.
    const { members } = await at.api.listProjectMembers(project(at))
    return [project(at), members.find(({ user_id }) => user_id !== at.me.id)!.user_id]
  }),
  line('listPrivateProjects', () => [], [has({ title: 'North', is_member: true, members: [has({ name: aText })] })]),
  line('joinPrivateProject', (at) => [project(at)]),

  line('createProjectResource', (at) => [project(at), resource], has(resource), 'resource'),
  line(
    'updateProjectResource',
    (at) => [project(at), at.kept('resource').id, { resource_ref: { url: 'https://code.example/api' } }],
    has({ resource_ref: { url: 'https://code.example/api' } }),
  ),
  line('listProjectResources', (at) => [project(at)], has({ total: 1 })),
  line('deleteProjectResource', (at) => [project(at), at.kept('resource').id]),

  line('setProjectSubscription', (at) => [project(at), true], has({ subscribed: true })),
  line('getProjectSubscription', (at) => [project(at)], has({ subscribed: true })),
  line('updateIssue', (at) => [at.issue.id, { project_id: project(at), status: 'done' }], has({ status: 'done' })),
  line(
    'listProjectActivity',
    (at) => [project(at)],
    has({ entries: includes({ action: 'status_changed', issue_identifier: aText }) }),
  ),
  line(
    'getProjectProgress',
    (at) => [project(at)],
    has({ progress: has({ scope: 1, completed: 1 }), history: aList, forecast: null }),
  ),
]
