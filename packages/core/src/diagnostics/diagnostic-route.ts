const LONGEST_ROUTE = 256

/** The routes in order; a name after ":" stands for any one segment. */
const globalRoutes = routes(`
  login; signup; logout; workspaces/new; invite/:id; invitations; onboarding; auth/callback
`)
const workspaceRoutes = routes(`
  issues; issues/:id; issues/:id/deliverables/:name; projects; projects/:id; autopilots; autopilots/:id;
  agents; agents/new; agents/new/manual; agents/new/ai; agents/new/ai/:sessionId; agents/new/done/:agentId; agents/:id;
  members/:id; squads; squads/:id; inbox; chat; my-issues; views; usage;
  runtimes; runtimes/:id; runtimes/:id/runtime/:runtimeId;
  docs; docs/:id; docs/:id/history; docs/folders/:id; skills; skills/:id; apps; apps/:id; settings; attachments/:id/preview
`)

type Route = string[]

function routes(list: string): Route[] {
  return list.split(';').map((route) => route.trim().split('/'))
}

const isOpen = (slot: string) => slot.startsWith(':')

/** The fitting route with most fixed slots, the earlier one of equals. */
function findRoute(list: Route[], segments: string[]): string | undefined {
  const literals = (route: Route) => route.filter((slot) => !isOpen(slot)).length
  const fitting = list.filter(
    (route) =>
      route.length === segments.length && route.every((slot, index) => isOpen(slot) || slot === segments[index]),
  )
  return fitting.toSorted((a, b) => literals(b) - literals(a))[0]?.join('/')
}

const isSection = (list: Route[], segment: string | undefined) => list.some(([section]) => section === segment)

/** Turns a path into the template of its screen, so that no report carries the name of a workspace or an id. */
export function bucketDiagnosticPath(path: string): string {
  const segments = path.split(/[?#]/, 1)[0]!.split('/').filter(Boolean)
  const [first, ...rest] = segments
  if (first === undefined) return '/'
  const route = findRoute(globalRoutes, segments)
  if (route) return `/${route}`
  if (isSection(globalRoutes, first)) return `/${first}/*`

  if (rest.length === 0) return '/:slug'
  const inWorkspace = findRoute(workspaceRoutes, rest)
  if (inWorkspace) return `/:slug/${inWorkspace}`
  return isSection(workspaceRoutes, rest[0]) ? `/:slug/${rest[0]}/*` : '/:slug/*'
}

let published: string | null = null

/** Publishes the template of the screen that the window shows, for reports of crashes and hangs. */
export function setDiagnosticRoute(route: string | null | undefined): void {
  published = (typeof route === 'string' && route.trim().slice(0, LONGEST_ROUTE)) || null
}

export const getDiagnosticRoute = (): string | null => published
