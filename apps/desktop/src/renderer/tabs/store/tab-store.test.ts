import { beforeEach, expect, it } from 'vitest'
import { memoryStorage } from './memory-storage.test-support.ts'
import { createTabStore, getActiveTab } from './tab-store.ts'

const uuid = '0b8f9c1e-1111-4222-8333-abcdefabcdef'

let storage: ReturnType<typeof memoryStorage>
let store: ReturnType<typeof createTabStore>
const act = () => store.getState()
const group = () => act().byWorkspace['w']!
const urls = () => group().tabs.map((tab) => tab.url.replace('/w/', ''))
const active = () => getActiveTab(act())!
const idOf = (path: string) => group().tabs.find((tab) => tab.url === `/w/${path}`)!.id
const open = (path: string, activate = true) => act().openTab(`/w/${path}`, path, { activate })

beforeEach(() => {
  storage = memoryStorage()
  store = createTabStore(storage)
  act().switchWorkspace('w')
})

/** Expects that `work` neither notifies subscribers nor writes to storage. */
function expectUntouched(work: () => void) {
  const [state, writes] = [act(), storage.writes]
  work()
  expect(act()).toBe(state)
  expect(storage.writes).toBe(writes)
}

it('the last tab of a workspace is replaced by its issues when it closes', () => {
  act().navigateActiveSession('/w/inbox')
  const { id } = active()
  act().togglePin(id)
  act().closeTab(id)
  expect(group().tabs).toMatchObject([{ url: '/w/issues', title: 'Issues', pinned: false }])
  expect(active().id).not.toBe(id)
  expect(group().browsingHistory[0]).toBe('/w/issues')
})

it('a closed tab gives way to the one left last, else to its neighbour', () => {
  for (const path of ['a', 'b', 'c']) open(path)
  act().setActiveTab(idOf('a'))
  act().setActiveTab(idOf('b'))
  act().setActiveTab(idOf('c'))
  act().closeActiveTab()
  expect(active().url).toBe('/w/b')

  act().closeOtherTabs(active().id)
  open('y', false)
  open('x', false)
  expect(urls()).toEqual(['b', 'x', 'y'])
  act().closeActiveTab()
  expect(active().url).toBe('/w/x')
  act().moveTab(0, 1)
  act().closeTab(idOf('x'))
  expect(active().url).toBe('/w/y')
})

it('an issue that is open already is pointed out, and shown when asked to', () => {
  const shown = open('issues/QRV-12')
  act().rememberIssueIdentity(shown, uuid, 'QRV-12')
  act().setActiveTab(idOf('issues'))
  expect(open(`issues/${uuid}`, false)).toBe(shown)
  expect(open(`issues/${uuid}`, false)).toBe(shown)
  expect(act().tabAttention).toEqual({ tabId: shown, sequence: 2 })
  act().clearTabAttention(1)
  expect(act().tabAttention).not.toBeNull()
  expect(active().url).toBe('/w/issues')
  open(`issues/${uuid}`)
  expect(active()).toMatchObject({ id: shown, url: '/w/issues/QRV-12' })
  expect(urls()).toHaveLength(2)
})

it('another saved view is another tab, another fragment is not', () => {
  const projects = open('projects?view=A')
  expect(open('projects?view=B')).not.toBe(projects)
  expect(open('projects?view=A&sort=title#x')).toBe(projects)
})

it('new tabs open beside the active one, but never among the pinned', () => {
  act().togglePin(active().id)
  act().togglePin(open('a'))
  act().setActiveTab(idOf('issues'))
  open('b', false)
  open('c', false)
  expect(urls()).toEqual(['issues', 'a', 'c', 'b'])
  act().addTab('/w/a', '')
  expect(urls().at(-1)).toBe('a')
})

it('tabs move within their side of the pinned ones', () => {
  for (const path of ['a', 'b', 'c']) open(path)
  act().togglePin(idOf('c'))
  act().togglePin(idOf('b'))
  expect(urls()).toEqual(['c', 'b', 'issues', 'a'])
  act().moveTab(3, 0)
  expect(urls()).toEqual(['c', 'b', 'a', 'issues'])
  expectUntouched(() => act().moveTab(2, 0))
  act().togglePin(idOf('c'))
  expect(urls()).toEqual(['b', 'c', 'a', 'issues'])
  act().closeTabsToRight(idOf('c'))
  expect(urls()).toEqual(['b', 'c'])
  act().closeOtherTabs(idOf('b'))
  expect(urls()).toEqual(['b'])
  expect(active().url).toBe('/w/b')
  expectUntouched(() => act().closeOtherTabs(idOf('b')))
})

it('each tab goes back and forth on its own', () => {
  for (const path of ['a', 'b']) act().navigateActiveSession(`/w/${path}`)
  act().goBack()
  expect(active()).toMatchObject({ url: '/w/a', resourceKey: '/w/a', history: { index: 1 } })
  act().navigateActiveSession('/w/c', { replace: true })
  expect(active().history).toEqual({ stack: ['/w/issues', '/w/c', '/w/b'], index: 1 })
  act().navigateActiveSession('/w/d')
  expect(active().history).toEqual({ stack: ['/w/issues', '/w/c', '/w/d'], index: 2 })
  act().goToHistoryIndex(0)
  expect(active().url).toBe('/w/issues')
  expectUntouched(() => {
    act().goBack()
    for (const index of [1.5, -1, 3]) act().goToHistoryIndex(index)
    act().navigateActiveSession('/w/issues')
    act().navigateActiveSession('/other/issues')
  })
})

it('an issue that gets its identifier into the address stays one visit with its title', () => {
  open(`issues/${uuid}`)
  act().updateTab(active().id, { title: 'Wings' })
  act().navigateActiveSession('/w/issues/QRV-7', { replace: true })
  expect(group().browsingHistory).toEqual(['/w/issues/QRV-7', '/w/issues'])
  expect(group().browsingHistoryTitles['/w/issues/QRV-7']).toBe('Wings')
  expect(group().issueAliases).toEqual({ [uuid]: 'QRV-7' })
})

it('a tab that moves to another page has the title known for that page, never that of the page before', () => {
  act().navigateActiveSession('/w/projects/deleted')
  expect(active().title).toBe('')
  act().navigateActiveSession('/w/issues/QRV-7')
  act().updateTab(active().id, { title: 'Wings' })
  act().goBack()
  expect(active().title).toBe('')
  act().goForward()
  expect(active().title).toBe('Wings')
})

it('remembers each inbox row that was looked at, and 100 visits in all', () => {
  act().navigateActiveSession('/w/inbox?issue=A')
  act().navigateActiveSession('/w/inbox?issue=B', { replace: true })
  expect(group().browsingHistory).toEqual(['/w/inbox?issue=B', '/w/inbox?issue=A', '/w/issues'])
  for (let issue = 0; issue < 100; issue++) act().navigateActiveSession(`/w/issues/QRV-${issue}`)
  expect(group().browsingHistory).toHaveLength(100)
  expect(group().browsingHistoryTitles).toEqual({})
})

it('keeps scroll offsets and view states by route', () => {
  const { id } = active()
  act().commitScrollMemento(id, '/w/issues', { list: { top: 40 }, board: { top: 0, contentKey: 'x' } })
  expectUntouched(() => act().commitScrollMemento(id, '/w/issues', { list: { top: 40 } }))
  act().commitScrollMemento(id, '/w/issues', { list: { top: 0 } })
  expect(active().memento.scroll).toEqual({ '/w/issues::board': { top: 0, contentKey: 'x' } })

  for (let entry = 0; entry < 100; entry++) act().commitViewState(id, '/w/issues', `${entry}`, entry)
  act().commitViewState(id, '/w/issues', '0', 'again')
  act().commitViewState(id, '/w/issues', 'new', true)
  const keys = Object.keys(active().memento.view)
  expect(keys).toHaveLength(100)
  expect([keys[0], keys.at(-2)]).toEqual(['/w/issues::2', '/w/issues::0'])
  expectUntouched(() => act().commitViewState(id, '/w/issues', 'new', true))
})

it('forgets where a page was left when a link names a place in it', () => {
  const { id } = active()
  const left = () => active().memento.view
  act().commitViewState(id, '/w/issues/QRV-1', 'place', 1)
  act().commitViewState(id, '/w/issues/QRV-10', 'place', 10)
  act().navigateActiveSession('/w/issues/QRV-1')
  expect(Object.values(left())).toEqual([1, 10])
  act().navigateActiveSession('/w/issues/QRV-1#comment-a', { replace: true })
  expect(Object.values(left())).toEqual([1, 10])
  act().navigateActiveSession('/w/issues/QRV-1#comment-b')
  expect(Object.values(left())).toEqual([10])
})

it('follows the list of workspaces', () => {
  act().switchWorkspace('constructor', '/constructor/inbox')
  expect(active()).toMatchObject({ url: '/constructor/inbox', title: 'Issues' })
  act().switchWorkspace('w')
  act().validateWorkspaceSlugs(new Set(['w']))
  expect(Object.keys(act().byWorkspace)).toEqual(['w'])
  expectUntouched(() => act().validateWorkspaceSlugs(new Set(['w', 'x'])))
  act().validateWorkspaceSlugs(new Set(['x']))
  expect(act()).toMatchObject({ activeWorkspaceSlug: null, byWorkspace: {} })
})
