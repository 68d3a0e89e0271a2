/**
 * Builds the query keys under which project data is cached. Each key starts with `projects` and
 * the workspace id, so a prefix match on `all` reaches the resources below too, while `detailAll`,
 * `progressAll` and `activityAll` match one kind for all projects. Reordering the segments would
 * break this matching.
 */
export const projectKeys = {
  all: (ws: string) => ['projects', ws] as const,
  list: (ws: string) => ['projects', ws, 'list'] as const,
  detailAll: (ws: string) => ['projects', ws, 'detail'] as const,
  detail: (ws: string, id: string) => ['projects', ws, 'detail', id] as const,
  subscription: (ws: string, id: string) => ['projects', ws, 'subscription', id] as const,
  progressAll: (ws: string) => ['projects', ws, 'progress'] as const,
  progress: (ws: string, id: string) => ['projects', ws, 'progress', id] as const,
  activityAll: (ws: string) => ['projects', ws, 'activity'] as const,
  activity: (ws: string, id: string) => ['projects', ws, 'activity', id] as const,
  members: (ws: string, id: string) => ['projects', ws, 'members', id] as const,
  privateOverview: (ws: string) => ['projects', ws, 'private-overview'] as const,
}

/** The repositories and folders of one project. Nested under the projects, so that project events refresh them too. */
export const projectResourceKeys = {
  list: (ws: string, id: string) => ['projects', ws, 'resources', id] as const,
}
