import { makeIssue } from '@quorvel/core/issues/testing/fake-api.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { AppLink } from '../../navigation/app-link.tsx'
import { FrameHarness, serveFrame } from '../frame.test-support.tsx'
import { ISSUE_FETCH_INTENT_MS, ISSUE_HOVER_INTENT_MS, RouteDataPrefetch } from './route-data-prefetch.tsx'

beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }))
afterEach(() => void vi.useRealTimers())

const issue = makeIssue({ id: '00000000-0000-4000-8000-000000000001', identifier: 'ABC-1' })

const Role = () => <p>{useIsGuest('home') ? 'Guest' : 'Member'}</p>

async function showLinks(role: 'owner' | 'guest' = 'owner') {
  const server = Object.assign(serveFrame({ role }), {
    getIssue: vi.fn(async () => issue),
    listIssueTimeline: vi.fn(async () => []),
    listTasksByIssue: vi.fn(async () => []),
    listSkills: vi.fn(async () => []),
  })
  await render(
    <FrameHarness>
      <RouteDataPrefetch>
        <AppLink href="/home/issues/ABC-1?x=1">Issue</AppLink>
        <AppLink href="/home/issues/ABC-1/deliverables/a">Below</AppLink>
        <AppLink href="/home/skills#top">Skills</AppLink>
        <Role />
      </RouteDataPrefetch>
    </FrameHarness>,
  )
  // The prefetched pages depend on whether the user is a guest, which is known once the members are loaded.
  await expect.element(page.getByText(role === 'guest' ? 'Guest' : 'Member')).toBeVisible()
  return server
}

const link = (name: string) => page.getByText(name).element()
const pointAt = (name: string) => link(name).dispatchEvent(new MouseEvent('mouseover', { bubbles: true }))
const leave = (name: string) => link(name).dispatchEvent(new MouseEvent('mouseout', { bubbles: true }))

it('loads an issue once the pointer rests on its link, and the rest of its page a little later', async () => {
  const server = await showLinks()
  pointAt('Issue')
  await vi.advanceTimersByTimeAsync(ISSUE_FETCH_INTENT_MS - 1)
  leave('Issue')
  await vi.advanceTimersByTimeAsync(ISSUE_HOVER_INTENT_MS)
  expect(server.getIssue).not.toHaveBeenCalled()

  pointAt('Issue')
  await vi.advanceTimersByTimeAsync(ISSUE_FETCH_INTENT_MS)
  expect(server.getIssue).toHaveBeenCalledTimes(1)
  expect(server.listIssueTimeline).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(ISSUE_HOVER_INTENT_MS)
  expect(server.listIssueTimeline).toHaveBeenCalledTimes(1)
})

it('loads a list at once, and nothing for pages below an issue', async () => {
  const server = await showLinks()
  pointAt('Below')
  pointAt('Skills')
  await vi.advanceTimersByTimeAsync(ISSUE_HOVER_INTENT_MS)
  expect(server.listSkills).toHaveBeenCalledTimes(1)
  expect(server.getIssue).not.toHaveBeenCalled()
})

it('loads for a guest only the issue itself, and no page that guests cannot open', async () => {
  const server = await showLinks('guest')
  pointAt('Skills')
  pointAt('Issue')
  await vi.advanceTimersByTimeAsync(ISSUE_HOVER_INTENT_MS)
  await vi.waitFor(() => expect(server.getIssue).toHaveBeenCalledTimes(1))
  expect(server.listIssueTimeline).not.toHaveBeenCalled()
  expect(server.listSkills).not.toHaveBeenCalled()
})
