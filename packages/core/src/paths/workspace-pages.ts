/** The main pages of a workspace, with their names in tabs, the command palette and the window title. */
export const WORKSPACE_PAGES = {
  issues: { segment: 'issues', icon: 'CircleDot', navKey: 'issues' },
  myIssues: { segment: 'my-issues', icon: 'CircleUser', navKey: 'my_issues' },
  views: { segment: 'views', icon: 'Layers', navKey: 'views' },
  projects: { segment: 'projects', icon: 'FolderKanban', navKey: 'projects' },
  autopilots: { segment: 'autopilots', icon: 'Zap', navKey: 'autopilots' },
  agents: { segment: 'agents', icon: 'Bot', navKey: 'agents' },
  squads: { segment: 'squads', icon: 'Users', navKey: 'squads' },
  usage: { segment: 'usage', icon: 'ChartColumn', navKey: 'usage' },
  runtimes: { segment: 'runtimes', icon: 'Monitor', navKey: 'runtimes' },
  docs: { segment: 'docs', icon: 'BookOpen', navKey: 'docs' },
  skills: { segment: 'skills', icon: 'BookOpenText', navKey: 'skills' },
  apps: { segment: 'apps', icon: 'Plug', navKey: 'apps' },
  inbox: { segment: 'inbox', icon: 'Inbox', navKey: 'inbox' },
  chat: { segment: 'chat', icon: 'MessageSquare', navKey: 'chat' },
  settings: { segment: 'settings', icon: 'Settings', navKey: 'settings' },
} as const satisfies Record<string, { segment: string; icon: string; navKey: string }>

export type WorkspacePage = keyof typeof WORKSPACE_PAGES
/** A translation key under `nav` in the namespace `layout`. */
export type NavKey = (typeof WORKSPACE_PAGES)[WorkspacePage]['navKey']

const guestPages: ReadonlySet<WorkspacePage> = new Set(['issues', 'myIssues', 'views', 'projects', 'inbox', 'settings'])

/** Whether guests have a page. They only see what is shared with them, and nothing of the team, its agents and chats. */
export const isOpenToGuests = (page: WorkspacePage): boolean => guestPages.has(page)

const pagesBySegment = new Map(
  Object.entries(WORKSPACE_PAGES).map(([page, { segment }]) => [segment as string, page as WorkspacePage]),
)

export const pageForSegment = (segment: string): WorkspacePage | undefined => pagesBySegment.get(segment)
