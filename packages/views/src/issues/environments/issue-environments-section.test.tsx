import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { IssueEnvironmentCommandSchema, IssueEnvironmentsSchema } from '@quorvel/core/api/endpoints/environments.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { show } from '../pickers/pickers.test-support.tsx'
import { IssueEnvironmentsSection } from './issue-environments-section.tsx'

const at = (minutesAgo: number) => new Date(Date.now() - minutesAgo * 60_000).toISOString()
const runtime = (id: string, device: string, status: string) =>
  ({
    id,
    name: `Agent (${device})`,
    provider: 'acme',
    runtime_mode: 'local',
    daemon_id: device,
    status,
  }) as AgentRuntime
const runtimes = [runtime('r1', 'Heron', 'online'), runtime('r2', 'Finch', 'offline')]
const web = {
  id: 'web',
  name: 'web',
  repo: 'acme/site',
  state: 'running',
  source: 'config',
  url: 'http://localhost:5173/',
  runtime_id: 'r1',
  started_at: at(5),
  can_control: true,
  controllable: true,
}
const crash = {
  ...web,
  id: 'crash',
  name: 'worker',
  state: 'exited',
  url: '',
  runtime_id: 'r2',
  ended_at: at(3),
  exit_code: 137,
  excerpt: 'starting\nallocating\nError: out of memory\n',
}
const config = {
  runtime_id: 'r1',
  task_id: 'run',
  can_control: true,
  environments: [{ repo: 'acme/site', name: 'docs', label: 'The manual', start: 'pnpm docs' }],
}
const command = (fields: object) => IssueEnvironmentCommandSchema.parse({ id: 'c', status: 'pending', ...fields })

const open = (list: object, server: object = {}) =>
  show(
    <div className="w-80">
      <div data-issue-sidebar-section="environments">
        <IssueEnvironmentsSection issueId="i" assigneeType="agent" assigneeId="fern" />
      </div>
      <Toaster />
    </div>,
    {
      runtimes,
      server: {
        listIssueEnvironments: () =>
          Promise.resolve(IssueEnvironmentsSchema.parse({ environments: [], configs: [config], ...list })),
        listTasksByIssue: () => Promise.resolve([]),
        ...server,
      },
    },
  )
const menuItem = (name: string | RegExp) => page.getByRole('menuitem', { name })

it('shows what runs on which machine, and why a crash happened on one that is gone', async () => {
  const readIssueEnvironmentLogs = vi.fn()
  await open({ environments: [crash, web] }, { readIssueEnvironmentLogs })
  await expect.element(page.getByText('Heron')).toBeVisible()
  const text = document.querySelector('section')?.textContent ?? ''
  expect(text.indexOf('Heron')).toBeLessThan(text.indexOf('Finch'))
  await expect.element(page.getByText('Error: out of memory')).toBeVisible()
  await expect.element(page.getByText('starting')).not.toBeInTheDocument()
  // On hover, the menu button replaces the state.
  const state = page.getByText('Crashed', { exact: true })
  await page.getByText('Heron').hover()
  await expect.element(state).toBeVisible()
  await page.getByText('Error: out of memory').hover()
  await expect.element(state).not.toBeVisible()

  await page.getByRole('button', { name: 'View log' }).click()
  await expect.element(page.getByText('These are the last lines that it sent')).toBeVisible()
  await expect.element(page.getByRole('log')).toHaveTextContent('starting')
  expect(readIssueEnvironmentLogs).not.toHaveBeenCalled()
})

it('copies an address without what a terminal would run', async () => {
  const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  await open({ environments: [{ ...web, url: 'http://localhost:5173/;curl' }] })
  await page.getByText('localhost:5173').hover()
  await page.getByRole('button', { name: 'Copy address' }).click()
  expect(writeText).toHaveBeenCalledWith('http://localhost:5173/%3Bcurl')
  writeText.mockRestore()
})

it('starts a declared environment, and reports a refusal', async () => {
  const startIssueEnvironment = vi.fn(() => Promise.reject(new ApiError('The machine is full.', 409, 'Conflict')))
  await open({ environments: [web] }, { startIssueEnvironment })
  await page.getByRole('button', { name: 'Start environment' }).click()
  await menuItem(/The manual/).click()
  await expect.element(page.getByText('The machine is full.')).toBeVisible()
  expect(startIssueEnvironment).toHaveBeenCalledWith('i', { task_id: 'run', repo: 'acme/site', name: 'docs' })
})

it('reads a log until the machine has answered, and says when it never will', async () => {
  const getIssueEnvironmentCommand = vi
    .fn()
    .mockResolvedValueOnce(command({ action: 'logs' }))
    .mockResolvedValueOnce(command({ status: 'succeeded', output: 'ready\n[ERROR] no port\n  at listen\n' }))
  const readIssueEnvironmentLogs = vi.fn(() => Promise.resolve(command({ action: 'logs' })))
  await open(
    { environments: [{ ...web, state: 'stopped', ended_at: at(1) }] },
    { getIssueEnvironmentCommand, readIssueEnvironmentLogs },
  )
  await page.getByRole('button', { name: '1 ended' }).click()
  await page.getByRole('button', { name: 'More actions for web' }).click()
  await menuItem('View log').click()
  await expect.element(page.getByText('Reading the log…')).toBeVisible()
  await expect.element(page.getByText('3 lines, read at')).toBeVisible()
  const levels = () =>
    [...document.querySelectorAll<HTMLElement>('[role=log] [data-number]')].map(
      (line) => line.parentElement?.dataset['level'],
    )
  expect(levels()).toEqual([undefined, 'error', 'error'])
  await page.getByRole('textbox', { name: 'Filter lines' }).fill('READY')
  await expect.poll(levels).toEqual([undefined])

  // An invalid response has no id, so there is nothing to wait for.
  readIssueEnvironmentLogs.mockResolvedValue(command({ id: '', status: 'failed' }))
  await page.getByRole('button', { name: 'Refresh' }).click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('the machine did not respond')
  await expect.element(page.getByRole('log')).toHaveTextContent('ready')

  // The text in the filter isn't unsaved work, so the dialog closes without asking.
  await page.getByRole('button', { name: 'Close' }).click()
  await expect.element(page.getByRole('log')).not.toBeInTheDocument()
})

it('no longer follows a log that was scrolled up by keyboard', async () => {
  const output = Array.from({ length: 200 }, (_, line) => `Request ${line}`).join('\n')
  await open(
    { environments: [web] },
    {
      readIssueEnvironmentLogs: () => Promise.resolve(command({ action: 'logs' })),
      getIssueEnvironmentCommand: () => Promise.resolve(command({ status: 'succeeded', output })),
    },
  )
  await page.getByRole('button', { name: 'More actions for web' }).click()
  await menuItem('View log').click()
  const follow = page.getByRole('button', { name: 'Follow' })
  const log = page.getByRole('log')
  await expect.element(log).toHaveTextContent('Request 199')
  await expect.element(follow).toHaveAttribute('aria-pressed', 'true')
  log.element().focus()
  await userEvent.keyboard('{PageUp}')
  await expect.element(follow).toHaveAttribute('aria-pressed', 'false')
})

it('asks the agent that has the issue, and waits for its run to end', async () => {
  const listTasksByIssue = vi.fn().mockResolvedValueOnce([])
  const run = { id: 't', agent_id: 'fern', trigger_comment_id: 'asked', created_at: at(0), status: 'running' }
  listTasksByIssue.mockResolvedValue([run])
  const createComment = vi.fn((_issue: string, content: string) =>
    Promise.resolve({
      id: 'asked',
      issue_id: 'i',
      content,
      author_type: 'member',
      author_id: 'mira',
      created_at: at(0),
    }),
  )
  const { client } = await open({ environments: [web] }, { listTasksByIssue, createComment })
  await page.getByRole('button', { name: 'Start environment' }).click()
  await menuItem(/Ask Fern/).click()
  await expect.element(page.getByText('Fern is preparing an environment')).toBeVisible()
  expect(createComment.mock.calls[0]?.[1]).toMatch(/^\[@Fern]\(mention:\/\/agent\/fern\) Get the code/)

  listTasksByIssue.mockResolvedValue([{ ...run, status: 'completed' }])
  await client.invalidateQueries({ queryKey: ['issues', 'tasks'] })
  await expect.element(page.getByText('Fern is preparing an environment')).not.toBeInTheDocument()
  await page.getByRole('button', { name: 'Start environment' }).click()
  await expect.element(menuItem(/Ask Fern/)).not.toHaveAttribute('aria-disabled', 'true')
  await userEvent.keyboard('{Escape}')
})
