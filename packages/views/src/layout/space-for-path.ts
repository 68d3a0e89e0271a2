/*
 * Looks up the space of a page by the route in its path.
 */
import { segmentsOf } from '@quorvel/core/paths/tab-url.ts'

export type RailSpaceId = 'work' | 'docs' | 'team' | 'chat' | 'autopilots'
export type Space = RailSpaceId | 'settings'

const spaceOfRoute: Partial<Record<string, Space>> = {
  issues: 'work',
  'my-issues': 'work',
  views: 'work',
  projects: 'work',
  inbox: 'work',
  agents: 'team',
  members: 'team',
  squads: 'team',
  usage: 'team',
  runtimes: 'team',
  skills: 'team',
  apps: 'team',
  docs: 'docs',
  chat: 'chat',
  autopilots: 'autopilots',
  settings: 'settings',
}

/** The space of a workspace page. File previews belong to none. */
export function spaceForPath(pathname: string): Space | null {
  // The first segment is skipped: `acme` and `issues` give the route `issues`, and so `work`.
  const [, route = ''] = segmentsOf(pathname)
  // `hasOwn` keeps a route such as `constructor` from matching an inherited property.
  return (Object.hasOwn(spaceOfRoute, route) && spaceOfRoute[route]) || null
}
