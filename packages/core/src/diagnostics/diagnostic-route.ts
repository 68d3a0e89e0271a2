const LONGEST_ROUTE = 256

/** Route templates in order of priority. A name after ":" matches any single segment. */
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

/** The matching route with the most fixed segments. Ties go to the earlier one. */
function findRoute(list: Route[], segments: string[]): string | undefined {
  const literals = (route: Route) => route.filter((slot) => !isOpen(slot)).length
  const fitting = list.filter(
    (route) =>
      route.length === segments.length && route.every((slot, index) => isOpen(slot) || slot === segments[index]),
  )
  return fitting.toSorted((a, b) => literals(b) - literals(a))[0]?.join('/')
}

const isSection = (list: Route[], segment: string | undefined) => list.some(([section]) => section === segment)

/** Converts a path to its route template, so that reports contain neither workspace names nor ids. */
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

/** Sets the route template of the visible screen, for crash and hang reports. */
export function setDiagnosticRoute(route: string | null | undefined): void {
  published = (typeof route === 'string' && route.trim().slice(0, LONGEST_ROUTE)) || null
}

export const getDiagnosticRoute = (): string | null => published
