/*
 * Renders the activity chips and the issue indicator in a real browser and checks them by their
 * accessible names and visible texts. The show helper signs in, serves the answers to the queries
 * and renders the children with a cache made for that call. Most cases share the chain of three
 * squad runs, whose ids tell which row was used. The last test needs no runs: it plays the editor
 * itself, by changing a variable and calling the listener that the chip has registered.
 */
import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { WakeupSummary } from '@quorvel/core/types/wakeup.ts'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import type { ReactNode } from 'react'
import { signInAs } from '../../testing/sign-in-as.ts'
import { testCache } from '../../testing/test-cache.ts'
import { IssueAgentActivityIndicator } from '../issue-agent-activity-indicator.tsx'
import { makeRun, RunsPage, serveRuns } from '../transcript/transcript.test-support.tsx'
import { IssueAgentHeaderChip } from './issue-agent-header-chip.tsx'
import { IssuePresenceHeaderChip } from './issue-presence-header-chip.tsx'
import { WorkspaceAgentWorkingChip } from './workspace-agent-working-chip.tsx'

/**
 * The fields are spread last, so a case can replace a default, such as the status or the issue.
 */
const run = (id: string, agent_id: string, fields: Partial<AgentTask> = {}) =>
  makeRun({ id, agent_id, status: 'running', completed_at: null, started_at: new Date().toISOString(), ...fields })
const agents = ['Fern', 'Otis', 'Pia'].map((name) => ({ id: name.toLowerCase(), name }))
const inSquad = { squad_id: 'S' }
/**
 * Three agents with one run each, all for the same squad. By agent they would count as three, by
 * unit they count as one.
 */
const chain = [run('1', 'fern', inSquad), run('2', 'otis', inSquad), run('3', 'pia', inSquad)]

/**
 * The given answers are spread after the defaults, so a test states just the queries that matter
 * to it and the others answer with empty lists or the shared agents and squad.
 */
const show = (children: ReactNode, answers: Record<string, unknown> = {}) => {
  signInAs('ana')
  serveRuns({
    listAgents: async () => agents,
    listSquads: async () => [{ id: 'S', name: 'Release crew' }],
    listAgentTaskSnapshot: async () => [],
    listWakeupSummaries: async () => [],
    listPausedWakeups: async () => [],
    listRuntimes: async () => [],
    ...answers,
  })
  return render(<RunsPage client={testCache()}>{children}</RunsPage>)
}

it('counts a squad’s leader and members as one at work, and lists their runs', async () => {
  const jump = vi.fn()
  await show(<IssueAgentHeaderChip issueId="i" onJumpToRun={jump} />, { listTasksByIssue: async () => chain })
  const chip = page.getByRole('button', { name: 'Release crew is working' })
  await chip.hover()
  await expect.element(page.getByText('3 active runs')).toBeVisible()
  // Index 1 is the second row. The rows keep the order of the chain, so this is the run with id 2.
  await page
    .getByRole('button', { name: /Show in the timeline/ })
    .nth(1)
    .click()
  expect(jump).toHaveBeenCalledWith('2')
  // Jumping also closes the card, although the pointer was over it a moment ago.
  await expect.element(page.getByText('3 active runs')).not.toBeVisible()
})

it('goes to a run by keyboard', async () => {
  const jump = vi.fn()
  await show(<IssueAgentHeaderChip issueId="i" onJumpToRun={jump} />, { listTasksByIssue: async () => chain })
  const chip = page.getByRole('button', { name: 'Release crew is working' })
  await expect.element(chip).toBeVisible()
  chip.element().focus()
  await userEvent.keyboard('{Enter}')
  // Opening by keyboard must put the focus on a button of the first run, not on the avatar before
  // it. The next Enter then jumps to run 1 without any Tab.
  await expect.element(page.getByRole('button', { name: /Show in the timeline/ }).first()).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  expect(jump).toHaveBeenCalledWith('1')
})

it('names the round of a handoff only while its agent works alone', async () => {
  const handoffRound = { agentId: 'otis', round: 3 }
  const { unmount } = await show(<IssueAgentHeaderChip issueId="i" handoffRound={handoffRound} />, {
    // This is the run of Otis alone, the agent that the handoff names, so the round is part of the
    // label. With the whole chain, three agents are active and the round is dropped.
    listTasksByIssue: async () => [chain[1]],
  })
  await expect.element(page.getByRole('button', { name: 'Release crew is working, round 3' })).toBeVisible()
  await unmount()
  await show(<IssueAgentHeaderChip issueId="i" handoffRound={handoffRound} />, { listTasksByIssue: async () => chain })
  // Without an exact match, the label with ", round 3" would pass as well, because names are
  // otherwise matched by substring.
  await expect.element(page.getByRole('button', { name: 'Release crew is working', exact: true })).toBeVisible()
})

it('never takes an answer that has not come for nobody at work', async () => {
  const toggle = vi.fn()
  // Undefined agents stand for an answer that is still pending. The chip must show a dash instead
  // of a zero and must still react to a click.
  const { unmount } = await show(<WorkspaceAgentWorkingChip value={false} onToggle={toggle} agents={undefined} />)
  const unknown = page.getByRole('button', { name: 'Working', exact: true })
  await expect.element(unknown).toHaveTextContent('—')
  await unknown.click()
  expect(toggle).toHaveBeenCalledOnce()
  await unmount()
  // The counts name three agents with one run each. The snapshot places these runs in one squad,
  // so the label says 1 and not 3.
  const working = agents.map(({ id }) => ({ id, running_task_count: 1 }))
  await show(<WorkspaceAgentWorkingChip value={false} onToggle={toggle} agents={working} />, {
    listAgentTaskSnapshot: async () => chain,
  })
  await page.getByRole('button', { name: '1 working' }).hover()
  await expect.element(page.getByText('(Fern、Otis、Pia)')).toBeVisible()
})

const reply = { kind: 'event', event_types: ['comment.created'] }
/**
 * One rule with an active_count of 3: the label has to take its number from this field, not from
 * the length of the list.
 */
const rule = { id: 'w', issue_id: 'i', ...reply, agent_name: 'Pia', active_count: 3 } as WakeupSummary

// A case gives either runs, rules or paused wakeups. What it leaves out becomes an empty list.
it.each([
  {
    when: 'an agent runs and another waits',
    runs: [run('1', 'fern'), run('2', 'otis', { status: 'queued' })],
    label: 'Working',
  },
  {
    when: 'a wakeup has begun a run that is put off',
    runs: [run('1', 'fern', { status: 'deferred', wakeup_id: 'w' })],
    label: 'Queued · Started by a wakeup',
  },
  { when: 'rules will wake an agent', rules: [rule], label: 'Waiting for a reply · 3 upcoming wakeups' },
  { when: 'its rules are paused', paused: [{ issue_id: 'i' }], label: 'Wakeups are paused' },
])('says what an issue is about when $when', async ({ runs = [], rules = [], paused = [], label }) => {
  await show(<IssueAgentActivityIndicator issueId="i" />, {
    // The added run is running, but on another issue. If it were not filtered out, the last three
    // cases would say "Working".
    listAgentTaskSnapshot: async () => [...runs, run('9', 'pia', { issue_id: 'other' })],
    listWakeupSummaries: async () => rules,
    listPausedWakeups: async () => paused,
  })
  await expect.element(page.getByRole('img', { name: label, exact: true })).toBeVisible()
})

it('tells who writes where in a description, and goes there', async () => {
  // Both are reassigned later: place is what locate returns for the first person, and moved
  // becomes the listener that the chip passes to watchCarets.
  let [place, moved] = ['Steps', () => {}]
  const jump = vi.fn()
  const stop = vi.fn()
  const people = ['Mira', 'Tomás', 'Ana', 'Ben', 'Cleo', 'Dan', 'Eva', 'Finn', 'Gwen', 'Hugo', 'Ines', 'Jan'].map(
    (name, key) => ({ key, id: name, name, color: '#db2777', kind: 'member' as const, editing: key < 2 }),
  )
  await show(
    <IssuePresenceHeaderChip
      collaborators={people}
      locate={(key) => (key === 0 ? place : undefined)}
      watchCarets={(listener) => {
        moved = listener
        return stop
      }}
      onJump={jump}
    />,
  )
  await page.getByRole('button', { name: '12 here' }).click()
  await expect.element(page.getByText('in “Steps”')).toBeVisible()
  // Eight of the twelve people are listed. The other four are Gwen, Hugo, Ines and Jan, of whom
  // three are named before the dots.
  await expect.element(page.getByText('4 more: Gwen, Hugo, Ines...')).toBeVisible()
  // Changing the variable renders nothing by itself. The call of the listener makes the chip ask
  // for the place again.
  place = 'Result'
  moved()
  await expect.element(page.getByText('in “Result”')).toBeVisible()
  await page.getByRole('button', { name: /Mira/ }).click()
  expect(jump).toHaveBeenCalledWith(people[0])
  // The chip is not unmounted here, so the end of the subscription has to follow from the jump. It
  // may come a little later than the click, hence the wait.
  await vi.waitFor(() => expect(stop).toHaveBeenCalledOnce())
})
