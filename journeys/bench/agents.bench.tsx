/*
 * Measures the agent pages in a real browser with large amounts of data served by stubs. The first
 * test writes starting runs into the cache and then types into the search; the second reveals a
 * long list of finished runs piece by piece. Single actions are timed with the same helper and
 * reported as a median, so that one slow frame does not decide the result.
 */
import '@quorvel/ui/styles.css'
import { agentTaskSnapshotKeys } from '@quorvel/core/agents/keys.ts'
import { writeEntry } from '@quorvel/core/cache/entries.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { makeAgent } from '@quorvel/views/actors/actors.test-support.tsx'
import { AgentsPage } from '@quorvel/views/agents/list/agents-page.tsx'
import { AgentDetailPage } from '@quorvel/views/agents/page/agent-detail-page.tsx'
import { show } from '@quorvel/views/issues/pickers/pickers.test-support.tsx'
import { drawn, rest } from '@quorvel/views/testing/frames.ts'
import { beforeEach, expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { figure, median } from './figure.ts'

// Row counts and drawing times depend on the size of the window, so it is fixed before each test.
beforeEach(() => page.viewport(1280, 800))

it('searches 2,000 agents while they start and stop', async () => {
  const agents = Array.from({ length: 2000 }, (_, index) =>
    makeAgent(`agent-${index}`, { name: `Agent ${index}`, description: 'Reads the logs.', owner_id: 'mira' }),
  )
  const { client } = await show(
    <div style={{ height: 780 }}>
      <AgentsPage />
    </div>,
    { agents, server: { listAgents: async () => agents, listAgentActivity: async () => [] } },
  )
  await expect.element(page.getByRole('row', { name: /Agent 0/ }).first()).toBeVisible()
  // Gives the first drawing of the page time to settle, so that its work is not counted in the
  // first sample.
  await rest(1000)
  const starts: number[] = []
  for (let turn = 0; turn < 20; turn += 1) {
    const task: AgentTask = {
      id: `run-${turn}`,
      agent_id: `agent-${turn}`,
      issue_id: '',
      status: 'running',
      created_at: '',
    }
    starts.push(
      await drawn(() =>
        writeEntry<AgentTask[]>(client, agentTaskSnapshotKeys.list('acme'), (held = []) => [...held, task]),
      ),
    )
  }
  figure('agents: one of 2,000 starts', median(starts), 'ms', 50)

  await page.getByRole('button', { name: 'Search agents' }).click()
  const field = page.getByRole('textbox', { name: 'Search agents' })
  await expect.element(field).toHaveFocus()
  const input = field.element() as HTMLInputElement
  // React replaces the value property on the input element to track what it has seen. Calling the
  // setter of the prototype goes past that, so the input event below counts as a real change; a
  // plain assignment would be ignored.
  const value = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!
  const keys: number[] = []
  const text = 'agent 1999'
  // Enters the text as growing prefixes, "a", "ag" and so on up to all ten characters, which gives
  // ten samples.
  for (let length = 1; length <= text.length; length += 1)
    keys.push(
      await drawn(() => {
        value.set!.call(input, text.slice(0, length))
        input.dispatchEvent(new Event('input', { bubbles: true }))
      }),
    )
  figure('agents: a key in the search of 2,000', median(keys), 'ms', 100)
})

it('mounts only the rows of finished runs that are near the window', async () => {
  const tasks = Array.from({ length: 1000 }, (_, index): AgentTask => {
    // The runs end one minute apart, going back in time: index 0 at the start of 2026, index 1 at
    // 23:59 the day before. The list is therefore already sorted from newest to oldest.
    const completed_at = new Date(Date.UTC(2026, 0, 1) - index * 60_000).toISOString()
    return {
      id: `${index}`,
      agent_id: 'fern',
      issue_id: '',
      doc_id: 'd',
      status: 'completed',
      created_at: completed_at,
      completed_at,
    }
  })
  await show(
    <div style={{ height: 780 }}>
      <AgentDetailPage agentId="fern" />
    </div>,
    { server: { listAgentActivity: async () => [], listAgentTasksPage: async () => ({ tasks, nextCursor: null }) } },
  )
  const more = page.getByRole('button', { name: 'Show more' })
  await expect.element(more).toBeVisible()
  const reveals: number[] = []
  // Counts the button anew before each click and ends when it has disappeared, which is when
  // nothing is left to reveal.
  while (more.elements().length > 0) reveals.push(await drawn(() => (more.element() as HTMLElement).click()))
  figure('agents: more of 1,000 finished runs revealed', median(reveals), 'ms', 50)
  // Counts a text that the rows of these document runs show. It is counted after everything was
  // revealed, when a list without windowing would have mounted all 1,000 rows.
  figure(
    'agents: mounted rows of 1,000 finished runs',
    page.getByText('Comment in a document').elements().length,
    'rows',
    60,
  )
})
