import '@quorvel/ui/styles.css'
import type { AutopilotTrigger } from '@quorvel/core/api/endpoints/autopilots.ts'
import { projectKeys } from '@quorvel/core/projects/keys.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { toast } from 'sonner'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { crew, show } from '../../issues/pickers/pickers.test-support.tsx'
import { AutopilotDialog, type AutopilotDialogProps } from './autopilot-dialog.tsx'

beforeEach(() => page.viewport(1280, 800))

const asked = vi.fn<(call: string, ...args: unknown[]) => void>()
const onOpenChange = vi.fn<(open: boolean) => void>()
const complained = vi.spyOn(toast, 'error').mockReturnValue('')
vi.spyOn(toast, 'success').mockReturnValue('')
beforeEach(() => {
  asked.mockClear()
  onOpenChange.mockClear()
})

const address = 'https://team.example/hooks/autopilots/secret-token'
const server = {
  cronPreview: ({ expr }: { expr: string }) =>
    Promise.resolve({ valid: !expr.includes(' 24 '), error: 'There is no hour 24.', next_runs: [] }),
  createAutopilot: async (fields: object) => {
    asked('create', fields)
    return { id: 'new', ...fields }
  },
  updateAutopilot: async (id: string, fields: object) => asked('update', id, fields),
  createAutopilotTrigger: async (id: string, fields: object) => {
    asked('add trigger', id, fields)
    return { id: 't', webhook_url: address, event_filters: [], ...fields }
  },
  updateAutopilotTrigger: async (...args: unknown[]) => asked('update trigger', ...args),
}

const open = (props: Partial<AutopilotDialogProps>, more: object = {}) =>
  show(<AutopilotDialog {...({ mode: 'create', open: true, onOpenChange, ...props } as AutopilotDialogProps)} />, {
    server: { ...server, ...more },
  })
const press = (name: string | RegExp) => page.getByRole('button', { name }).click()
const chooseAgent = async () => {
  await press(/Choose an agent or squad/)
  await page.getByRole('option', { name: 'Fern' }).click()
}

it('asks for what is missing, then creates a webhook and shows its address, masked', async () => {
  await open({})
  await press('Create autopilot')
  await expect.element(page.getByLabelText('Name')).toHaveFocus()
  await expect.element(page.getByText('Choose an agent or a squad.')).toBeVisible()
  await userEvent.keyboard(' Report ')
  await chooseAgent()
  await press('Webhook')
  await press('Create autopilot')
  await expect.element(page.getByText('Webhook ready')).toBeVisible()
  expect(asked.mock.calls).toEqual([
    [
      'create',
      {
        title: 'Report',
        project_id: null,
        assignee_type: 'agent',
        assignee_id: 'fern',
        execution_mode: 'create_issue',
        subscribers: [],
      },
    ],
    ['add trigger', 'new', { kind: 'webhook' }],
  ])
  expect(document.body.innerHTML).not.toContain('secret-token')
  await press('Show address')
  await expect.element(page.getByText(address)).toBeVisible()
  expect(onOpenChange).not.toHaveBeenCalled()
})

it('creates nothing for a schedule that the server refuses', async () => {
  await open({ initial: { title: 'Report', description: 'Write it.' } })
  await chooseAgent()
  await page.getByRole('textbox', { name: 'Cron expression' }).fill('0 24 * * *')
  await expect.element(page.getByText('There is no hour 24.')).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Create autopilot' })).toBeDisabled()
  expect(asked).not.toHaveBeenCalled()
  await page.getByRole('textbox', { name: 'Cron expression' }).fill('0 9,17 * * *')
  await press('Create autopilot')
  await expect.poll(() => onOpenChange.mock.calls).toEqual([[false]])
  expect(asked.mock.calls[0]![1]).toMatchObject({ title: 'Report', description: 'Write it.' })
  expect(asked.mock.calls[1]![2]).toMatchObject({ cron_expression: expect.stringMatching(/^TZ=\S+ 0 9,17 \* \* \*$/) })
})

it('sends the last words of the prompt, however long the schedule is checked, and again after a refusal', async () => {
  const slowly = async (call: { expr: string }) => {
    await new Promise((resolve) => setTimeout(resolve, 500))
    return server.cronPreview(call)
  }
  const createAutopilot = vi.fn(server.createAutopilot).mockRejectedValueOnce(new Error('Not now.'))
  await open({ initial: { title: 'Report', description: '' } }, { cronPreview: slowly, createAutopilot })
  await chooseAgent()
  await page.getByRole('textbox', { name: 'Prompt' }).click()
  await userEvent.keyboard('Write it.')
  await press('Create autopilot')
  await expect.poll(() => complained.mock.lastCall?.[0]).toBe('Not now.')
  await press('Create autopilot')
  await expect.poll(() => onOpenChange.mock.calls).toEqual([[false]])
  expect(createAutopilot.mock.calls.map(([fields]) => fields)).toEqual([
    expect.objectContaining({ description: 'Write it.' }),
    expect.objectContaining({ description: 'Write it.' }),
  ])
})

it('leaves out the project and the agent that are deleted or archived while the form is open', async () => {
  const projects = [{ id: 'fair', title: 'Trade fair' }]
  const { client } = await show(<AutopilotDialog mode="create" open onOpenChange={onOpenChange} />, {
    server,
    projects,
  })
  await page.getByLabelText('Name').fill('Report')
  await chooseAgent()
  await press('No project')
  await page.getByRole('option', { name: 'Trade fair' }).click()
  client.setQueryData(projectKeys.list('acme'), { projects: [], total: 0 })
  client.setQueryData(
    workspaceKeys.agents('acme'),
    crew.agents.map((agent) => (agent.id === 'fern' ? { ...agent, archived_at: '2026-01-01' } : agent)),
  )
  await press('Create autopilot')
  await expect.element(page.getByText('Choose an agent or a squad.')).toBeVisible()
  await press(/Choose an agent or squad/)
  await page.getByRole('option', { name: 'Atlas' }).click()
  await press('Create autopilot')
  await expect.poll(() => asked.mock.calls[0]?.[1]).toMatchObject({ assignee_id: 'atlas', project_id: null })
})

it('a press on the label "Prompt" leads to its text', async () => {
  await open({})
  await page.getByText('Prompt', { exact: true }).click()
  await userEvent.keyboard('Write it.')
  await expect.element(page.getByRole('textbox', { name: 'Prompt' })).toHaveTextContent('Write it.')
})

it('asks before Escape discards a typed prompt', async () => {
  await open({ initial: { title: 'Report', description: '' } })
  const prompt = page.getByRole('textbox', { name: 'Prompt' })
  await prompt.click()
  await userEvent.keyboard('Write it.{Escape}')
  await press('Keep editing')
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument()
  await userEvent.keyboard(' Soon.')
  await expect.element(prompt).toHaveTextContent('Write it. Soon.')
  expect(onOpenChange).not.toHaveBeenCalled()
  await userEvent.keyboard('{Escape}')
  await press('Discard changes')
  expect(onOpenChange).toHaveBeenCalledExactlyOnceWith(false, expect.anything())
})

it('says that the autopilot was created when only its trigger was not', async () => {
  const createAutopilotTrigger = () => Promise.reject(new Error('Too many triggers.'))
  await open({ initial: { title: 'Report', description: '' } }, { createAutopilotTrigger })
  await chooseAgent()
  await press('Create autopilot')
  await expect
    .poll(() => complained.mock.lastCall?.[0])
    .toBe('The autopilot was created, but not its trigger: Too many triggers.')
  expect(onOpenChange.mock.calls).toEqual([[false]])
})

const initial = {
  title: 'Report',
  description: 'Write it.',
  project_id: null,
  assignee_type: 'agent',
  assignee_id: 'fern',
  execution_mode: 'create_issue',
  subscriber_user_ids: ['mira'],
}
const trigger = (fields: Partial<AutopilotTrigger>) =>
  ({ id: 't', enabled: true, event_filters: [], ...fields }) as AutopilotTrigger
const schedule = trigger({ kind: 'schedule', cron_expression: 'TZ=UTC 0 9 * * *', timezone: 'UTC' })
const editing = { mode: 'edit', autopilotId: 'a', initial, collaborators: [], canManageAccess: false } as const

it.each([
  { what: 'a webhook autopilot gets no schedule', triggers: [trigger({ kind: 'webhook' })], calls: [] },
  { what: 'an unchanged schedule stays as it is', triggers: [schedule], calls: [] },
])('writes only what was changed: $what', async ({ triggers, calls }) => {
  await open({ ...editing, triggers })
  await page.getByLabelText('Name').fill('Weekly report')
  await press('Save')
  await expect.poll(() => onOpenChange.mock.calls).toEqual([[false]])
  expect(asked.mock.calls).toEqual([['update', 'a', { title: 'Weekly report' }], ...calls])
})

it('adds a schedule to an autopilot that has none', async () => {
  await open({ ...editing, triggers: [] })
  await press('Add schedule')
  await press('Save')
  await expect.poll(() => onOpenChange.mock.calls).toEqual([[false]])
  expect(asked.mock.calls).toEqual([
    ['update', 'a', {}],
    [
      'add trigger',
      'a',
      { kind: 'schedule', cron_expression: expect.stringContaining('0 9 * * *'), timezone: expect.any(String) },
    ],
  ])
})
