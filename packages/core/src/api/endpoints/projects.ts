/*
 * Builds the calls for projects and what hangs on them: activity, progress, members, subscriptions
 * and resources. The schemas come first, and those that several calls share are wrapped once with
 * their fallback or error message. Lists and activity pages fall back to empty ones, except the
 * overview of private projects, which has an error message like the single records. Deletions,
 * removals and joining go through `send` and have no answer schema.
 */
import { z } from 'zod'
import type { ActorType } from '../../types/actor.ts'
import type { Project, ProjectMembers, ProjectResource, ProjectResourceRef } from '../../types/project.ts'
import type { Http } from '../http.ts'
import { anyRecord, flag, lenient, listOf, maybe, number, record, text, textOrNull, word } from './fields.ts'
import { callsOf, onlySet, orElse, orFail } from './shapes.ts'

/**
 * A status that doesn't parse becomes 'planned' instead of failing the project, whereas a missing
 * `id` does fail it.
 */
const ProjectSchema: z.ZodType<Project> = record({
  id: z.string(),
  workspace_id: text,
  title: text,
  status: lenient(word<Project['status']>(), 'planned'),
  created_at: text,
})
/**
 * Reading, creating, updating, archiving and restoring all answer with the project, so a caller
 * can replace its copy without another request.
 */
const project = orFail(ProjectSchema, 'Invalid project response')
export const ListProjectsResponseSchema = record({ projects: z.array(ProjectSchema), total: number })

/** One event on a project's issues. */
export type ProjectActivityEntry = z.infer<typeof ProjectActivityEntrySchema>
/**
 * An entry carries the issue's identifier, title and status, so it can be shown without loading
 * the issue. An actor type that doesn't parse becomes 'system'.
 */
const ProjectActivityEntrySchema = record({
  id: z.string(),
  actor_type: lenient(word<ActorType>(), 'system'),
  actor_id: text,
  action: text,
  details: anyRecord,
  issue_id: text,
  issue_identifier: text,
  issue_title: text,
  issue_status: text,
  created_at: text,
})
/**
 * `next_cursor` may be missing, so code that loads page after page must check it before asking for
 * more.
 */
export const ProjectActivityPageSchema = record({
  entries: z.array(ProjectActivityEntrySchema),
  next_cursor: maybe(z.string()),
})

export const ListProjectMembersResponseSchema: z.ZodType<ProjectMembers> = record({
  members: z.array(record({ user_id: z.string() })),
  total: number,
  manager_id: textOrNull,
})
/**
 * Shared by listing and adding, so adding members also returns a member list.
 * `removeProjectMember` doesn't.
 */
const members = orElse(ListProjectMembersResponseSchema, { members: [] })

/**
 * The cast gives `resource_ref` its full type for the compiler, but the schema names none of its
 * keys, and a ref that isn't an object becomes `{}`. Code that uses a ref must therefore check for
 * the keys it needs.
 */
const ProjectResourceSchema: z.ZodType<ProjectResource> = record({
  id: z.string(),
  resource_type: text,
  resource_ref: lenient(record({}) as z.ZodType<ProjectResourceRef>, {}),
})
const resource = orFail(ProjectResourceSchema, 'Invalid project resource response')
const ProjectResourceListSchema = record({ resources: z.array(ProjectResourceSchema), total: number })

/** Whether the current user follows the issues of a project. */
export type ProjectSubscription = z.infer<typeof ProjectSubscriptionSchema>
const ProjectSubscriptionSchema = record({ subscribed: flag })
const subscription = orFail(ProjectSubscriptionSchema, 'Invalid project subscription response')

export type ProjectProgressDetail = z.infer<typeof ProjectProgressDetailSchema>
/**
 * Spread into the overall progress, the history and both breakdowns, so a field added here is
 * expected in all four.
 */
const figures = { completed: number, scope: number }
/**
 * `forecast` is null when the server sends null and also when the value doesn't parse: `{}` has no
 * `completion_date`, so it becomes null instead of failing the whole answer. In `by_assignee`,
 * both the type and the id can be null, so neither is a dependable key for a row.
 */
const ProjectProgressDetailSchema = record({
  progress: record({ ...figures, started: number, unstarted: number, cancelled: number, percent: number }),
  history: listOf(record({ date: z.string(), ...figures, started: number })),
  forecast: lenient(record({ completion_date: z.string() }).nullable(), null),
  by_assignee: listOf(
    record({ assignee_type: lenient(word<ActorType>().nullable(), null), assignee_id: textOrNull, ...figures }),
  ),
  by_label: listOf(record({ label_id: textOrNull, ...figures })),
})

/** The private projects as shown to workspace owners, even if they aren't members of them. */
const PrivateProjectListSchema = record({
  projects: z.array(
    record({
      id: z.string(),
      title: text,
      icon: textOrNull,
      archived_at: textOrNull,
      is_member: flag,
      lead_type: lenient(word<ActorType>().nullable(), null),
      lead_id: textOrNull,
      members: listOf(record({ user_id: z.string(), name: text })),
    }),
  ),
})

/**
 * Creating and updating share this type, so the compiler doesn't demand a title for a new project.
 * `member_ids` is added separately because it isn't picked from `Project`.
 */
export type ProjectInput = Partial<
  Pick<
    Project,
    | 'title'
    | 'description'
    | 'icon'
    | 'status'
    | 'priority'
    | 'lead_type'
    | 'lead_id'
    | 'start_date'
    | 'due_date'
    | 'workflow_id'
    | 'visibility'
  >
> & { member_ids?: string[] }

export type ProjectResourceInput = Pick<ProjectResource, 'resource_type' | 'resource_ref'>

export function projectsEndpoints(http: Http) {
  const { create, read, send } = callsOf(http)
  return {
    listProjects: (params: { status?: string; include_archived?: boolean } = {}) =>
      read('GET /api/projects?', orElse(ListProjectsResponseSchema, { projects: [] }), {
        query: onlySet({
          status: params.status,
          include_archived: params.include_archived,
        }),
      }),

    getProject: (id: string) => read('GET /api/projects/:id', project, { id }),

    createProject: (data: ProjectInput & { resources?: ProjectResourceInput[] }) =>
      create('POST /api/projects', project, { body: data }),

    updateProject: (id: string, data: ProjectInput) => read('PATCH /api/projects/:id', project, { id, body: data }),

    deleteProject: (id: string) => send('DELETE /api/projects/:id', { id }),

    /** Archives a project and pauses its autopilots. They stay paused when the project is restored. */
    archiveProject: (id: string) => read('POST /api/projects/:id/archive', project, { id }),
    restoreProject: (id: string) => read('POST /api/projects/:id/restore', project, { id }),

    /** Fetches a page of the project's activity, newest first. */
    listProjectActivity: (id: string, params: { before?: string | null; limit?: number } = {}) =>
      read('GET /api/projects/:id/activity', orElse(ProjectActivityPageSchema, { entries: [] }), {
        id,
        query: onlySet({ before: params.before, limit: params.limit }),
      }),

    // Comes with an error message because a fallback full of zeros would look like a project
    // without any progress.
    getProjectProgress: (id: string) =>
      read('GET /api/projects/:id/progress', orFail(ProjectProgressDetailSchema, 'Invalid project progress response'), {
        id,
      }),

    /** Fetches all private projects of the workspace. Only workspace owners are allowed to call this. */
    listPrivateProjects: async () => {
      // An empty fallback would look just like a workspace without private projects, so this
      // answer gets an error message. The list is unwrapped after the await, and callers receive
      // the array itself.
      const answer = orFail(PrivateProjectListSchema, 'Invalid private projects response')
      return (await read('GET /api/projects/private-overview', answer)).projects
    },
    // Returns no project. An overview fetched earlier still has the old `is_member`, so read it
    // again after joining.
    joinPrivateProject: (id: string) => send('POST /api/projects/:id/join', { id }),

    listProjectMembers: (id: string) => read('GET /api/projects/:id/members', members, { id }),
    // Takes several users in one request, while removal takes one user per call.
    addProjectMembers: (id: string, userIds: string[]) =>
      read('POST /api/projects/:id/members', members, { id, body: { user_ids: userIds } }),
    removeProjectMember: (id: string, userId: string) =>
      send('DELETE /api/projects/:id/members/:userId', { id, userId }),

    getProjectSubscription: (id: string) => read('GET /api/projects/:id/subscription', subscription, { id }),
    // Sends the wanted state and not a toggle, so repeating a call with `true` asks for the same
    // result again.
    setProjectSubscription: (id: string, subscribed: boolean) =>
      read('PUT /api/projects/:id/subscription', subscription, { id, body: { subscribed } }),

    listProjectResources: (id: string) =>
      read('GET /api/projects/:id/resources', orElse(ProjectResourceListSchema, { resources: [] }), { id }),
    createProjectResource: (id: string, data: ProjectResourceInput) =>
      create('POST /api/projects/:id/resources', resource, { id, body: data }),
    // Either field can be left out. The types don't tie `resource_ref` to `resource_type`, so a
    // caller that changes the type should send a matching ref with it.
    updateProjectResource: (id: string, resourceId: string, data: Partial<ProjectResourceInput>) =>
      read('PATCH /api/projects/:id/resources/:resourceId', resource, { id, resourceId, body: data }),
    deleteProjectResource: (id: string, resourceId: string) =>
      send('DELETE /api/projects/:id/resources/:resourceId', { id, resourceId }),
  }
}
