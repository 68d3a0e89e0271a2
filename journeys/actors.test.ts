/*
 * Checks how news about agents and people reaches open windows. Both tests start a server inside
 * the test process, open windows signed in as chosen people, and change data either through
 * requests or straight in the store. Access to the store lets the first test note when the server
 * announces something and compare that with the moment a window shows it. The second removes a
 * member while their card is open, then checks that their comment keeps its author.
 */
import type { Page } from 'playwright'
import { expect, it, onTestFinished } from 'vitest'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { memberships, users, workspaces } from '@quorvel/workspace-server/engine/people.ts'
import { startSession } from '@quorvel/workspace-server/engine/tokens.ts'
import { change } from '@quorvel/workspace-server/engine/write.ts'
import { agents } from '@quorvel/workspace-server/families/agents.ts'
import { runtimes } from '@quorvel/workspace-server/families/runtimes.ts'
import { startServer } from '@quorvel/workspace-server/server.ts'
import { startApplication } from './support/application.ts'
import { cardOf, showAs } from './support/issue-cards.ts'
import { callServer } from './support/call-server.ts'

/** Runs the server in this process, so that the journey can measure when something happens there. */
async function serve() {
  const server = await startServer({ variant: 'demo', practice: true })
  // Registered right after the start, so the server is stopped even if a later line of the test
  // throws.
  onTestFinished(() => server.stop())
  const { url, wsUrl, store } = server
  const workspace = workspaces.list(store).find(({ slug }) => slug === 'larkfield')!
  const person = (name: string) => users.list(store).find(({ email }) => email === `${name}@larkfield.example`)!
  // Starts a new session at each call, so two windows or requests of the same person do not share
  // a token.
  const tokenOf = (name: string) => startSession(store, person(name).id).token
  return {
    store,
    workspace,
    person,
    /** Opens a window for this person with a separate profile. */
    open: async (name: string) => {
      const application = await startApplication({ server: { url, wsUrl, token: tokenOf(name) } })
      const page = await application.window()
      await showAs(page, 'List')
      return page
    },
    ask: <Answer>(name: string, line: string, body?: object) =>
      callServer<Answer>({ url, token: tokenOf(name) }, line, body),
  }
}

const profileCard = (page: Page) => page.locator('[data-slot=hover-card-content]')

it('shows in every window at once that an agent has begun to work', async () => {
  const { store, workspace, open, ask } = await serve()
  // This agent's machine is offline at first, which the checks below rely on: work assigned now
  // has to wait in the queue.
  const otis = agents.list(store).find(({ name }) => name === 'Otis')!
  const title = 'Thank the testers'
  const issue = await ask<{ id: string }>('mira', 'POST /api/issues', {
    title,
    assignee_type: 'agent',
    assignee_id: otis.id,
    status: 'todo',
  })
  const pages = await Promise.all(['mira', 'jonas'].map(open))
  // Brings both windows to the same state before anything is measured: issue open, profile card
  // showing offline, run queued. Without these waits a window could show the later state simply
  // because it loaded late.
  for (const page of pages) {
    await cardOf(page, title).click()
    const assignee = page.locator('span', { has: page.getByRole('img', { name: 'Status: Offline' }) })
    await assignee.locator('[data-slot=avatar]').first().hover()
    await profileCard(page).getByText('Offline').waitFor()
    await page.getByText('Queued').first().waitFor()
  }

  // Zero means that nothing was announced yet. If that remained so, the delay computed below would
  // be the whole time since 1970 and the test would fail.
  const toldAt = { machine: 0, run: 0 }
  // The listener has to be in place before the change below, or the first announcement could pass
  // unnoticed.
  store.onAnnounced((news) => {
    for (const { type, payload } of news) {
      const isRun = type.startsWith('task:') && (payload as { issue_id?: string }).issue_id === issue.id
      // Keeps the time of the first announcement about this issue's run; later ones, such as
      // further progress, do not move it.
      if (isRun) toldAt.run ||= Date.now()
      if (type === 'daemon:register') toldAt.machine = Date.now()
    }
  })
  // Puts the machine online directly in the store and announces it, in place of a real machine
  // that connects. The agent's waiting run can then begin.
  change({ store, workspace }, runtimes, otis.runtime_id ?? '', {
    fields: () => ({ status: 'online' as const }),
    announce: () => [{ type: 'daemon:register', payload: {} }],
  })
  // Both windows are watched at the same time. One after the other, the second delay would include
  // the time spent waiting for the first window.
  const delays = await Promise.all(
    pages.map(async (page) => {
      await page.getByRole('img', { name: 'Status: Online' }).first().waitFor()
      await profileCard(page).getByText('Online').waitFor()
      // Measured before waiting for the run, so that the time until the agent starts does not
      // count towards the machine's delay.
      const machine = Date.now() - toldAt.machine
      await page.getByText('Otis is working').first().waitFor()
      return [machine, Date.now() - toldAt.run]
    }),
  )
  // The windows also poll every 30 seconds. A shorter delay shows that the server announced the change to them.
  expect(Math.max(...delays.flat()), `milliseconds for machine and run: ${delays.join(' and ')}`).toBeLessThan(20_000)
})

it('keeps the name of a person who has left where they wrote, and says in their card that they are gone', async () => {
  const { store, workspace, person, open, ask } = await serve()
  const title = 'Webhook retries stop after the first 500'
  const tomas = person('tomas')
  const issues = await ask<{ issues: { id: string; title: string }[] }>('mira', 'GET /api/issues')
  const { id } = issues.issues.find((issue) => issue.title === title)!
  // Must be written before the membership is removed, while the author can still act in the
  // workspace.
  await ask('tomas', `POST /api/issues/${id}/comments`, { content: 'I am on it.' })
  const page = await open('mira')
  // The card stays open under the pointer during the removal, so the message awaited below has to
  // replace its content without a new hover.
  await cardOf(page, title).getByRole('img', { name: tomas.name }).hover()
  await page.getByText(tomas.email).waitFor()

  const [membership] = memberships.list(store, { workspaceId: workspace.id, ownerId: tomas.id })
  await ask('mira', `DELETE /api/workspaces/${workspace.id}/members/${membership!.id}`)
  await page.getByText('This member is not available.').waitFor()
  const timeline = await ask<TimelineEntry[]>('mira', `GET /api/issues/${id}/timeline`)
  // Takes the last comment and skips entries of other types. Name and picture are expected in the
  // entry itself, so a window can show the author without finding them among the members.
  expect(timeline.findLast(({ type }) => type === 'comment')).toMatchObject({
    content: 'I am on it.',
    actor_name: tomas.name,
    actor_avatar_url: tomas.avatar_url,
  })
  await cardOf(page, title).click()
  const comment = page.getByRole('article').filter({ hasText: 'I am on it.' })
  await comment.getByText(tomas.name).first().waitFor()
})
