import { registerPendingText } from '@quorvel/core/drafts/pending-text.ts'
import { createMemoryRouter } from 'react-router'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { getActiveTab, useTabStore } from '../store/tab-store.ts'
import { createScrollRestorationAdapter, setActiveHost } from './scroll-restoration.ts'
import { startTabCoordinator } from './tab-coordinator.ts'

const tabs = () => useTabStore.getState()
const activeId = () => getActiveTab(tabs())!.id
const router = createMemoryRouter([{ path: '/' }, { path: ':slug/*' }])
const at = () => router.state.location.pathname + router.state.location.search + router.state.location.hash

const page = document.createElement('div')
page.innerHTML = `
  <div data-tab-scroll-root="list" style="height: 50px; overflow: auto"><p style="height: 2000px"></p></div>
  <div id="unmarked" style="height: 50px; overflow: auto"><p style="height: 2000px"></p></div>`
const list = page.querySelector<HTMLElement>('[data-tab-scroll-root]')!
const unmarked = page.querySelector<HTMLElement>('#unmarked')!

let stop: () => void
let complaint: ReturnType<typeof vi.spyOn>
beforeEach(() => {
  complaint = vi.spyOn(console, 'error').mockReturnValue()
  document.body.append(page)
  setActiveHost(page)
  list.scrollTop = 0
  tabs().reset()
  tabs().switchWorkspace('w')
  stop = startTabCoordinator(router)
})
afterEach(() => {
  stop()
  setActiveHost(null)
  page.remove()
  vi.restoreAllMocks()
})

it('the router follows the active tab, one step for each move', () => {
  let steps = 0
  const unsubscribe = router.subscribe(() => (steps += 1))
  tabs().navigateActiveSession('/w/issues/QRV-1?x=1#comment')
  expect(at()).toBe('/w/issues/QRV-1?x=1#comment')
  tabs().openTab('/w/inbox', '', { activate: true })
  expect(at()).toBe('/w/inbox')
  tabs().closeActiveTab()
  tabs().goBack()
  expect(at()).toBe('/w/issues')
  // The router normalises this URL. That must not make the coordinator navigate in a loop.
  tabs().navigateActiveSession('/w//views?')
  tabs().togglePin(activeId())
  expect(at()).toBe('/w/views')
  tabs().reset()
  expect(at()).toBe('/')
  expect(steps).toBe(6)
  expect(complaint).not.toHaveBeenCalled()
  unsubscribe()
})

it('collects typed text before another tab or workspace replaces the page', () => {
  const report = vi.fn(() => at())
  const unregister = registerPendingText(report)
  tabs().navigateActiveSession('/w/inbox')
  expect(report).not.toHaveBeenCalled()
  tabs().switchWorkspace('other')
  expect(report.mock.results).toEqual([{ type: 'return', value: '/w/inbox' }])
  unregister()
})

it('leaves the focused field before its page goes, so that it saves', () => {
  const field = document.createElement('input')
  const saved: string[] = []
  field.addEventListener('focusout', () => saved.push(`${field.value} at ${at()}`))
  page.append(field)
  const type = (text: string) => {
    field.focus()
    field.value = text
  }
  tabs().navigateActiveSession('/w/squads/1')
  type('Lead')
  tabs().navigateActiveSession('/w/squads/1?tab=members')
  expect(saved).toEqual([])
  tabs().navigateActiveSession('/w/inbox')
  type('Reviewer')
  tabs().openTab('/w/issues', '', { activate: true })
  expect(saved).toEqual(['Lead at /w/squads/1?tab=members', 'Reviewer at /w/inbox'])
  field.remove()
})

it('undoes a move that it did not make, each time', async () => {
  for (let stray = 0; stray < 5; stray++) {
    await router.navigate('/w/inbox')
    expect(at()).toBe('/w/issues')
  }
  expect(complaint).toHaveBeenCalledTimes(5)
  expect(complaint).toHaveBeenLastCalledWith(
    '[tab-coordinator] protocol error: router moved to "/w/inbox" without a Coordinator token (session at "/w/issues") — recovering (1/3)',
  )
})

it('each page of each tab keeps its offsets', () => {
  const first = activeId()
  const restored = createScrollRestorationAdapter(first)
  list.scrollTop = 300
  unmarked.scrollTop = 300
  tabs().navigateActiveSession('/w/issues/QRV-1')
  expect(restored.get('list')).toBeUndefined()
  list.scrollTop = 70
  tabs().openTab('/w/issues', '', { activate: true })
  expect(restored.get('list')).toBeUndefined()
  list.scrollTop = 0
  tabs().setActiveTab(first)
  expect(restored.get('list')).toEqual({ top: 70, left: 0 })
  list.scrollTop = 70
  tabs().goBack()
  expect(restored.get('list')).toEqual({ top: 300, left: 0 })
  expect(Object.keys(getActiveTab(tabs())!.memento.scroll)).toEqual(['/w/issues::list', '/w/issues/QRV-1::list'])
})

it('a container that goes while its page stays is remembered, one that goes with it is not', () => {
  const tab = createScrollRestorationAdapter(activeId())
  const detach = tab.registerScrollRoot('list', list)
  list.scrollTop = 20
  detach()
  expect(tab.get('list')).toEqual({ top: 20, left: 0 })
  tab.registerScrollRoot('unmarked', unmarked)()
  expect(tab.get('unmarked')).toBeUndefined()

  const detachLate = tab.registerScrollRoot('list', list)
  list.scrollTop = 30
  tabs().reloadActiveTab()
  list.scrollTop = 0
  detachLate()
  expect(tab.get('list')).toEqual({ top: 30, left: 0 })
})

it('asks frames for their offsets until the tab is left', () => {
  const capture = vi.fn<() => { top: number }>().mockReturnValue({ top: 5 })
  const tab = createScrollRestorationAdapter(activeId())
  tab.registerExternalSource('preview', { capture })
  tab.setViewState('landed', 'comment')
  tabs().navigateActiveSession('/w/inbox')
  expect(tab.getViewState('landed')).toBeUndefined()
  tabs().goBack()
  expect([tab.get('preview'), tab.getViewState('landed')]).toEqual([{ top: 5 }, 'comment'])
  tabs().reloadActiveTab()
  expect(capture).toHaveBeenCalledTimes(3)
  tabs().navigateActiveSession('/w/views')
  expect(capture).toHaveBeenCalledTimes(3)
})
