/*
 * Checks that the URL builders, the workspace lookup and the tab parser agree on the shape of
 * addresses. The lookup cases put a query client into a module-wide cache, which is cleared after
 * each test. The tab cases run a URL through `parseTabSubject` and then `resolveTabPresentation`,
 * so one row covers both steps.
 */
import { QueryClient } from '@tanstack/react-query'
import { afterEach, expect, it } from 'vitest'
import { workspaceKeys } from '../workspace/keys.ts'
import { setWorkspaceListCache } from './known-workspaces.ts'
import { RESERVED_SLUGS } from './reserved-slugs.ts'
import { resolveTabPresentation, type TabEntityData } from './tab-presentation.ts'
import { parseTabSubject } from './tab-subject.ts'
import { workspaceScoped } from './workspace-paths.ts'
import { workspaceSlugForPath } from './workspace-slug-for-path.ts'

// The cache is a module variable, so a client left there would still decide which slugs are known
// in later tests.
afterEach(() => setWorkspaceListCache(undefined))

it('reserves each word that the server reserves', () => {
  // The words are in a set, so one listed twice counts once. Adding or removing a word means
  // changing this number too.
  expect(RESERVED_SLUGS.size).toBe(298)
})

it('keeps every value one segment of the address', () => {
  // The slug has a space so that its encoding is checked too. The slash in the filename must
  // become %2F, or it would start a new segment.
  const acme = workspaceScoped('a b')
  expect(acme.issueDeliverable('QRV-12', 'plan/v 2.md')).toBe('/a%20b/issues/QRV-12/deliverables/plan%2Fv%202.md')
  expect(acme.chatSession('a&b')).toBe('/a%20b/chat?session=a%26b')
})

// The client below holds a workspace `docs`, although the word is reserved. `/docs/issues` must
// resolve to it, but `/docs/bind` must not. `slack` isn't in the list and is expected only with a
// saved slug.
it.each<[path: string, slug: string | null, savedGroupSlug?: string]>([
  ['/acme/issues?x=/y', 'acme'],
  ['/acme', 'acme'],
  ['/', null],
  ['', null],
  ['/workspaces/new', null],
  ['/invite/1', null],
  ['/login', null],
  ['/dingtalk/bind', null],
  ['/issues/abc', null],
  ['/ISSUES/abc', null],
  ['/docs/issues', 'docs'],
  ['/docs?x=1', null],
  ['/docs/bind', null],
  ['/slack/issues', null],
  ['/slack/issues', 'slack', 'slack'],
])('%s lies in the workspace %s (stored under %s)', (path, slug, savedGroupSlug) => {
  const client = new QueryClient()
  // Slugs are enough here, as the known-workspace checks compare nothing else.
  client.setQueryData(workspaceKeys.list(), [{ slug: 'acme' }, { slug: 'docs' }])
  setWorkspaceListCache(client)
  expect(workspaceSlugForPath(path, savedGroupSlug)).toBe(slug)
})

const issue = { id: 'i', identifier: 'QRV-1', title: 'Wings', status: 'todo', status_category: 'unstarted' as const }

it.each<[url: string, subject: object, title: string, data?: TabEntityData]>([
  ['/acme/issues', { kind: 'page', page: 'issues' }, 'issues'],
  ['/acme/issues/QRV-1/deliverables/x', { kind: 'issue', id: 'QRV-1' }, 'issue'],
  ['/acme/issues/QRV-1', { kind: 'issue', id: 'QRV-1' }, 'QRV-1: Wings', { issue }],
  [workspaceScoped('acme').myAgents(), { kind: 'myAgents' }, 'my_agents'],
  ['/acme/my-issues?scope=created', { kind: 'page', page: 'myIssues' }, 'my_issues'],
  ['/acme/agents/new/ai/s1', { kind: 'flow', flow: 'create-agent' }, 'create_agent'],
  ['/acme/agents/xyz', { kind: 'actor', actorType: 'agent', id: 'xyz' }, 'Ada', { actorName: 'Ada' }],
  ['/acme/members', { kind: 'unknown' }, 'unknown'],
  ['/acme/attachments', { kind: 'unknown' }, 'unknown'],
  ['/acme/attachments/1/preview?name=a.png', { kind: 'attachment', id: '1', filename: 'a.png' }, 'a.png'],
  ['/acme/docs/folders', { kind: 'unknown' }, 'unknown'],
  ['/acme/docs/folders/f', { kind: 'docFolder', id: 'f' }, 'docFolder', { docFolder: { title: '' } }],
  ['/acme/docs/d/history', { kind: 'doc', id: 'd' }, 'doc'],
  ['/acme/runtimes/m1/runtime', { kind: 'machine', machineId: 'm1' }, 'machine'],
  ['/acme/runtimes/m1/runtime/r1', { kind: 'runtime', machineId: 'm1', runtimeId: 'r1' }, 'runtime'],
  ['/acme/inbox?issue=&view=snoozed', { kind: 'inbox', selectedKey: null, view: 'snoozed' }, 'inbox'],
  [
    '/acme/inbox?issue=i&view=ARCHIVED',
    { kind: 'inbox', selectedKey: 'i', view: 'inbox' },
    'Hi',
    { inboxSelection: { kind: 'item', title: ' Hi ' } },
  ],
  ['/acme/chat?session=s', { kind: 'chat', sessionId: 's' }, 'chat', { chatSessionTitle: '  ' }],
  ['/acme', { kind: 'unknown' }, 'unknown'],
  ['/acme/nowhere', { kind: 'unknown' }, 'unknown'],
])('%s is %o and is called %s', (url, subject, title, data) => {
  const parsed = parseTabSubject(url)
  expect(parsed).toEqual(subject)
  const spec = resolveTabPresentation(parsed, data).title
  // Title specs have `kind` first and their key or text second, so index 1 reads `navKey`,
  // `tabKey` or `text` alike. Swapping the properties in the builders would break this.
  expect(Object.values(spec)[1]).toBe(title)
})
