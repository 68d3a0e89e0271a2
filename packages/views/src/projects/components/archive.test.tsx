/*
 * Tests archiving through two hooks: one that archives on request, with a question if work would
 * stop, and one that offers it after a project is completed. A small component puts a button on
 * each, and the fake API logs the requests in `asked`. The tests compare the visible dialogs and
 * toasts with that log, because the order and absence of requests matter as much as the texts.
 */
import '@quorvel/ui/styles.css'
import type { Project } from '@quorvel/core/types/project.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { page } from 'vitest/browser'
import { beforeEach, expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { InWindow } from '../../actors/actors.test-support.tsx'
import { testCache } from '../../testing/test-cache.ts'
import { useArchiveProjects } from './use-archive-projects.tsx'
import { useOfferArchiveOnComplete } from './use-offer-archive-on-complete.ts'

/**
 * `fields` comes last, so a test can override any default, including the title taken from the id.
 */
const project = (id: string, fields: Partial<Project> = {}): Project => ({
  id,
  workspace_id: 'acme',
  title: id,
  status: 'in_progress',
  created_at: '2026-01-01',
  ...fields,
})

/**
 * One log for both kinds of request, so that their order can be checked.
 */
const asked = vi.fn<(what: string) => void>()
// The log is cleared before each test, as the exact comparisons would otherwise include earlier
// requests.
beforeEach(() => {
  asked.mockReset()
  setCurrentWorkspace('acme', 'acme')
  useFakeApi({
    // The request is logged before it can fail, so a rejected attempt also appears in `calls`. The
    // ids choose the outcome: "stuck" fails and "flown" reports one paused autopilot.
    archiveProject(id: string) {
      asked(`archive ${id}`)
      if (id === 'stuck') return Promise.reject(new Error('The server said no'))
      return Promise.resolve({ ...project(id), archived_at: '2026', paused_autopilot_ids: id === 'flown' ? ['p'] : [] })
    },
    restoreProject(id: string) {
      asked(`restore ${id}`)
      return Promise.resolve(project(id))
    },
    // Only the active one on "flown" can be stopped. The one on "calm" is already paused, so it
    // gives no reason to ask.
    listAutopilots: () =>
      Promise.resolve({
        autopilots: [
          { id: 'p', project_id: 'flown', status: 'active' },
          { id: 'q', project_id: 'calm', status: 'paused' },
        ],
      }),
  })
})

/**
 * Hooks need a component to run in, so `Surface` calls both and renders the dialog. The toaster is
 * included because results and Undo appear as toasts.
 */
async function archive(rows: Project[], client = testCache()) {
  function Surface() {
    const { requestArchive, dialog } = useArchiveProjects()
    const offer = useOfferArchiveOnComplete()
    return (
      <>
        <button type="button" onClick={() => void requestArchive(rows)}>
          Set aside
        </button>
        <button type="button" onClick={() => offer(rows[0]!, 'completed')}>
          Complete
        </button>
        {dialog}
      </>
    )
  }
  await render(
    <InWindow client={client}>
      <Surface />
      <Toaster />
    </InWindow>,
  )
}
const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
/**
 * Each call has one argument, so flattening gives a plain list of texts in order.
 */
const calls = () => asked.mock.calls.flat()

it('archives at once where nothing would stop, and takes it back', async () => {
  // 5 of 5 issues are done and the autopilot is already paused, so no question appears.
  await archive([project('calm', { issue_count: 5, done_count: 5 })])
  await press('Set aside')
  await expect.element(page.getByText('Project “calm” archived')).toBeVisible()
  await press('Undo')
  // Polls because the restore request may follow the click with a delay.
  await expect.poll(calls).toEqual(['archive calm', 'restore calm'])
})

it('asks first where work would stop, and says what has stopped', async () => {
  // "old" is already archived, so the dialog names only "flown" and only that is sent. Its 7
  // issues with 5 done leave 2 open.
  await archive([project('flown', { issue_count: 7, done_count: 5 }), project('old', { archived_at: '2025' })])
  await press('Set aside')
  await expect.element(page.getByRole('dialog', { name: 'Archive the project “flown”?' })).toBeVisible()
  await expect.element(page.getByText('2 issues are still open')).toBeVisible()
  await expect.element(page.getByText('1 autopilot will be paused')).toBeVisible()
  // Nothing may be sent before the confirmation.
  expect(calls()).toEqual([])
  await press('Archive')
  await expect.element(page.getByText('1 autopilot paused')).toBeVisible()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  expect(calls()).toEqual(['archive flown'])
})

it('stops at the first failure and keeps what is archived before it', async () => {
  // The projects are handled in this order, so "last" is never requested after "stuck" fails.
  await archive([project('calm'), project('stuck'), project('last')])
  await press('Set aside')
  await expect.element(page.getByText('The server said no')).toBeVisible()
  await expect.element(page.getByText('Project “calm” archived')).toBeInTheDocument()
  expect(calls()).toEqual(['archive calm', 'archive stuck'])
})

it('offers to archive a project that was just completed, without another question', async () => {
  // Three open issues and an active autopilot would lead to the dialog on the other route. Here
  // the offer's Archive button sends the request directly.
  await archive([project('flown', { issue_count: 3 })])
  await press('Complete')
  await expect.element(page.getByText('Project “flown” completed')).toBeVisible()
  await press('Archive')
  await expect.poll(calls).toEqual(['archive flown'])
})
