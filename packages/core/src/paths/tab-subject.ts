/*
 * Parses an application URL into a tagged description of what it shows, without loading anything.
 * Routes with a record id are tried first, then the inbox, chat and agents' issues with their
 * query parameters, then the plain pages. Anything left is `unknown`. The routes mirror those
 * built by `workspaceScoped`, so both must change together.
 */
import { isMyAgentsSearch } from './my-agents-scope.ts'
import { searchParamsOfSuffix, segmentsOf, splitTabUrl } from './tab-url.ts'
import { pageForSegment, type WorkspacePage } from './workspace-pages.ts'

export type TabActorType = 'agent' | 'member' | 'squad'
export type InboxView = 'inbox' | 'archived' | 'snoozed'

/** What a URL shows. Ids are taken from the URL, so an issue's id can be its identifier or UUID. */
export type TabSubject =
  | { kind: 'page'; page: WorkspacePage }
  | { kind: 'myAgents' }
  | { kind: 'issue'; id: string }
  | { kind: 'project'; id: string }
  | { kind: 'autopilot'; id: string }
  | { kind: 'actor'; actorType: TabActorType; id: string }
  | { kind: 'doc'; id: string }
  | { kind: 'docFolder'; id: string }
  | { kind: 'skill'; id: string }
  | { kind: 'app'; slug: string }
  | { kind: 'machine'; machineId: string }
  | { kind: 'runtime'; machineId: string; runtimeId: string }
  | { kind: 'attachment'; id: string; filename: string | null }
  | { kind: 'inbox'; selectedKey: string | null; view: InboxView }
  | { kind: 'chat'; sessionId: string | null }
  | { kind: 'flow'; flow: 'create-agent' }
  | { kind: 'unknown' }

/** Parses a URL. Unknown URLs have the kind "unknown" instead of a default page. */
export function parseTabSubject(url: string): TabSubject {
  const { pathname, suffix } = splitTabUrl(url)
  // The first segment, the workspace slug, is skipped. `/acme/runtimes/m1/runtime/r1` gives route
  // `runtimes`, id `m1`, below `runtime` and last `r1`. Ids keep their percent escapes.
  const [, route = '', id = '', below, last] = segmentsOf(pathname)
  const search = searchParamsOfSuffix(suffix)
  // An empty parameter counts as absent, so `?issue=` selects nothing.
  const parameter = (name: string) => search.get(name) || null

  // Routes without a case here go on to the checks below, so `/acme/settings/x` is still the
  // settings page.
  if (id) {
    switch (route) {
      case 'issues':
        return { kind: 'issue', id }
      case 'projects':
        return { kind: 'project', id }
      case 'autopilots':
        return { kind: 'autopilot', id }
      case 'agents':
        // Everything below `agents/new` is the creation flow, so `new` can't serve as an agent's
        // id.
        return id === 'new' ? { kind: 'flow', flow: 'create-agent' } : { kind: 'actor', actorType: 'agent', id }
      case 'members':
        return { kind: 'actor', actorType: 'member', id }
      case 'squads':
        return { kind: 'actor', actorType: 'squad', id }
      case 'runtimes':
        return below === 'runtime' && last
          ? { kind: 'runtime', machineId: id, runtimeId: last }
          : { kind: 'machine', machineId: id }
      case 'docs':
        if (id !== 'folders') return { kind: 'doc', id }
        return below ? { kind: 'docFolder', id: below } : { kind: 'unknown' }
      case 'skills':
        return { kind: 'skill', id }
      case 'apps':
        return { kind: 'app', slug: id }
      case 'attachments':
        return { kind: 'attachment', id, filename: parameter('name') }
    }
  }
  if (route === 'inbox') {
    const view = parameter('view')
    return {
      kind: 'inbox',
      selectedKey: parameter('issue'),
      view: view === 'archived' || view === 'snoozed' ? view : 'inbox',
    }
  }
  if (route === 'chat') return { kind: 'chat', sessionId: parameter('session') }
  // Must come before the page lookup, which would also match `my-issues`.
  if (route === 'my-issues' && isMyAgentsSearch(search)) return { kind: 'myAgents' }
  const page = pageForSegment(route)
  return page ? { kind: 'page', page } : { kind: 'unknown' }
}
