import '@quorvel/ui/styles.css'
import { useManualAgentDraftStore } from '@quorvel/core/agents/builder/manual-draft-store.ts'
import { EMPTY_AGENT_DRAFT } from '@quorvel/core/agents/builder/agent-draft.ts'
import { encodeBuilderInput } from '@quorvel/core/agents/builder/builder-input.ts'
import { toStoredAgentDraft } from '@quorvel/core/agents/builder/stored-agent-draft.ts'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { createChatStore, registerChatStore } from '@quorvel/core/chat/chat-store.ts'
import { defaultStorage, workspaceKey } from '@quorvel/core/platform/storage.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import type { ChatMessage, PendingChatTask } from '@quorvel/core/types/chat.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import type { ReactNode } from 'react'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { show, type Workspace } from '../../issues/pickers/pickers.test-support.tsx'
import { NavigationProvider } from '../../navigation/navigation-context.tsx'
import { makeRuntime } from '../../runtimes/runtimes.test-support.tsx'
import { stillNavigation } from '../../testing/still-navigation.ts'
import { AiBuilderSessionPage } from './builder/ai-builder-session-page.tsx'
import { ManualCreateAgentPage } from './form/manual-create-agent-page.tsx'

beforeEach(() => page.viewport(1280, 1000))
beforeEach(() => registerChatStore(createChatStore({ storage: defaultStorage })))
beforeEach(() => useManualAgentDraftStore.setState({ byOwner: {} }))

const skills = [
  { id: 's1', name: 'plain-words', description: '' },
  { id: 's2', name: 'slow-phones', description: 'Measure' },
]
const models = { id: 'm', status: 'completed', models: [{ id: 'harbour-3' }], unavailable_models: [], supported: true }
const went = vi.fn<(path: string) => void>()

const bothRuntimes = [makeRuntime(), makeRuntime({ id: 'codex', name: 'Codex (desk)', provider: 'codex' })]

async function open(
  address: string,
  children: ReactNode,
  server: Workspace['server'] = {},
  runtimes: Workspace['runtimes'] = bothRuntimes,
) {
  went.mockClear()
  const { pathname, searchParams } = new URL(address, 'https://team.example')
  const navigation = stillNavigation({ pathname, searchParams, replace: went, push: went })
  return show(
    <NavigationProvider value={navigation}>
      <div className="h-screen">{children}</div>
    </NavigationProvider>,
    {
      runtimes,
      server: {
        listSkills: () => Promise.resolve(skills),
        initiateListModels: () => Promise.resolve(models),
        ...server,
      },
    },
  )
}
const field = (name: string) => page.getByRole('textbox', { name, exact: true })
const button = (name: string) => page.getByRole('button', { name, exact: true })
const manualAddress = (query = '?runtime=claude') => `/acme/agents/new/manual${query}`
const openManual = (query?: string, server?: Workspace['server'], runtimes?: Workspace['runtimes']) =>
  open(manualAddress(query), <ManualCreateAgentPage />, server, runtimes)

it('keeps the form through a remount, and moves it to another runtime', async () => {
  const first = await openManual()
  await field('Name').fill('Scout')
  await field('Instructions').fill('Look ahead.')
  await button('Choose skills').click()
  await page.getByRole('button', { name: 'slow-phones' }).click()
  await first.unmount()
  await openManual('?runtime=codex')
  await expect.element(field('Name')).toHaveValue('Scout')
  await expect.element(field('Instructions')).toHaveValue('Look ahead.')
  await expect.element(page.getByText('Skills (1)')).toBeVisible()
  await expect.element(page.getByText('Codex (desk)')).toBeVisible()
})

it('keeps the form when a conversation continues it, because the replies change what was typed', async () => {
  const server = {
    createAgentBuilderSession: () => Promise.resolve({ session_id: 'talk' }),
    saveAgentBuilderDraft: () => Promise.resolve({}),
  }
  const first = await openManual(undefined, server)
  await field('Name').fill('Scout')
  await button('Describe it in a conversation').click()
  await expect.poll(() => went.mock.calls).toEqual([['/acme/agents/new/ai/talk?runtime=claude']])
  await first.unmount()
  await openManual()
  await expect.element(field('Name')).toHaveValue('Scout')
})

it('creates one agent for two clicks, joins the squad, and forgets the form', async () => {
  const createAgent = vi.fn(() => Promise.resolve({ id: 'new', name: 'Scout' }))
  const addSquadMember = vi.fn(() => Promise.reject(new Error('The squad is full.')))
  await open(
    manualAddress('?runtime=claude&squad=night'),
    <>
      <ManualCreateAgentPage />
      <Toaster />
    </>,
    { createAgent, addSquadMember },
  )
  const create = button('Create and add to squad')
  await expect.element(create).toBeDisabled()
  await field('Name').fill(' Scout ')
  await expect.element(create).toBeEnabled()
  await create.dblClick()
  await expect.element(page.getByText('The squad is full.')).toBeVisible()
  await expect.poll(() => went.mock.calls).toEqual([['/acme/agents/new/done/new?squad=night']])
  expect(createAgent).toHaveBeenCalledOnce()
  expect(createAgent).toHaveBeenCalledWith(expect.objectContaining({ name: 'Scout', runtime_id: 'claude' }))
  expect(useManualAgentDraftStore.getState().byOwner).toEqual({})
})

it('selects a name that is taken, and shows any other refusal in the footer', async () => {
  const createAgent = vi
    .fn(() => Promise.reject(new Error('The server is being moved.')))
    .mockImplementationOnce(() => Promise.reject(new ApiError('name_taken', 409, 'Conflict', {})))
  await openManual(undefined, { createAgent })
  await expect.element(field('Name')).toHaveFocus()
  await userEvent.keyboard('Fern')
  await button('Create agent').click()
  await expect.element(page.getByText('Another agent has this name.')).toBeVisible()
  await expect.element(field('Name')).toHaveFocus()
  expect(document.getSelection()?.toString()).toBe('Fern')
  await button('Create agent').click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('The server is being moved.')
  await expect.element(field('Name')).toHaveValue('Fern')
  expect(went).not.toHaveBeenCalled()
})

it('deletes the draft of a created agent only in the agent’s workspace, although the window has switched', async () => {
  const created = Promise.withResolvers<object>()
  const { unmount } = await openManual(undefined, { createAgent: () => created.promise })
  await field('Name').fill('Scout')
  await button('Create agent').click()
  await unmount()
  const stored = () => defaultStorage.getItem(workspaceKey('quorvel_agent_drafts', 'acme'))
  setCurrentWorkspace('other', 'other')
  await expect.poll(stored).toContain('Scout')
  const other = { runtimeId: 'claude', draft: toStoredAgentDraft({ ...EMPTY_AGENT_DRAFT, name: 'Heron' }, null) }
  useManualAgentDraftStore.getState().setManualDraftEntry('blank', other)
  created.resolve({ id: 'new', name: 'Scout' })
  await expect.poll(stored).not.toContain('Scout')
  expect(useManualAgentDraftStore.getState().byOwner).toEqual({ blank: other })
  setCurrentWorkspace('acme', 'acme')
  await expect.poll(() => useManualAgentDraftStore.getState().byOwner).toEqual({})
})

it('copies an agent apart from the blank form, and says when it can’t stay on its runtime', async () => {
  useManualAgentDraftStore
    .getState()
    .setManualDraftEntry('blank', { runtimeId: 'claude', draft: toStoredAgentDraft(EMPTY_AGENT_DRAFT, null) })
  const blank = useManualAgentDraftStore.getState().byOwner['blank']
  await openManual('?duplicate=fern')
  await expect.element(field('Name')).toHaveValue('Fern (copy)')
  await expect.element(page.getByText('tool servers and apps are not copied', { exact: false })).toBeVisible()
  await expect.element(page.getByText('You cannot use the runtime of the original', { exact: false })).toBeVisible()
  expect(useManualAgentDraftStore.getState().byOwner['copy:fern']).toBeUndefined()
  await field('Name').fill('Ivy')
  await expect.poll(() => useManualAgentDraftStore.getState().byOwner['copy:fern']?.draft.name).toBe('Ivy')
  expect(useManualAgentDraftStore.getState().byOwner['blank']).toBe(blank)
})

it('stores no unchanged copy of an agent when a runtime comes online', async () => {
  const { client, unmount } = await openManual('?duplicate=fern', {}, [makeRuntime({ status: 'offline' })])
  await expect.element(field('Name')).toHaveValue('Fern (copy)')
  client.setQueryData(runtimeListOptions('acme').queryKey, [makeRuntime({ name: 'Claude (desk)' })])
  await expect.element(page.getByText('Claude (desk)')).toBeVisible()
  // React first runs all pending effects, including the one that stores a draft.
  await unmount()
  expect(useManualAgentDraftStore.getState().byOwner).toEqual({})
})

it('sends who comes without a runtime to choose one', async () => {
  await openManual('?squad=night')
  await expect.poll(() => went.mock.calls).toEqual([['/acme/agents/new?squad=night']])
})

const reply = (id: string, content: string): ChatMessage => ({
  id,
  content,
  chat_session_id: 'c',
  role: 'assistant',
  created_at: '2026-01-01T00:00:00Z',
})
const propose = (payload: object) => `Done.<agent_draft>${JSON.stringify(payload)}</agent_draft>`

/** Opens the page of one chat about a new agent, whose form is saved on a fake server. */
async function openBuilder(messages: ChatMessage[], server: Workspace['server'] = {}) {
  const held = { draft: toStoredAgentDraft({ ...EMPTY_AGENT_DRAFT, name: 'Heron' }, null) }
  const saveAgentBuilderDraft = vi.fn((_id: string, draft: typeof held.draft) => {
    held.draft = draft
    return Promise.resolve()
  })
  const rest = {
    listAgentBuilderSessions: vi.fn(() => Promise.resolve([{ session_id: 'c', runtime_id: 'claude', ...held }])),
    saveAgentBuilderDraft,
    listChatMessages: () => Promise.resolve(messages),
    getPendingChatTask: () => Promise.resolve({} as PendingChatTask),
    listChatDraftRestores: () => Promise.resolve({ restores: [] }),
    ...server,
  }
  const screen = await open('/acme/agents/new/ai/c', <AiBuilderSessionPage sessionId="c" />, rest)
  return {
    ...screen,
    held,
    saveAgentBuilderDraft,
    reopen: () => open('/acme/agents/new/ai/c', <AiBuilderSessionPage sessionId="c" />, rest),
  }
}

it('applies a proposal once, and keeps an edit that was made right before leaving', async () => {
  const { unmount, held, reopen } = await openBuilder([
    reply('m1', propose({ name: 'Robin', description: 'Reads code', skill_ids: ['s2', 'gone'] })),
  ])
  await expect.element(field('Name')).toHaveValue('Robin')
  await expect.element(button('1 skill')).toBeVisible()
  await expect.element(page.getByRole('textbox', { name: /^Message/ })).toHaveFocus()
  await field('Description').fill('Reads code twice')
  await unmount()
  await expect.poll(() => held.draft.description).toBe('Reads code twice')
  expect(held.draft.applied_message_id).toBe('m1')
  await reopen()
  await expect.element(field('Description')).toHaveValue('Reads code twice')
})

it('a reply does not undo what the person changed in the form while the assistant was writing', async () => {
  const sent = { ...EMPTY_AGENT_DRAFT, name: 'Hero' }
  const content = encodeBuilderInput('Describe it', sent, [], [], null, null)
  await openBuilder([
    { ...reply('m1', content), role: 'user' },
    reply('m2', propose({ name: 'Hero', description: 'Reads code' })),
  ])
  await expect.element(field('Description')).toHaveValue('Reads code')
  await expect.element(field('Name')).toHaveValue('Heron')
})

it('applies the proposed model once the runtime has listed its models', async () => {
  const listing = Promise.withResolvers<typeof models>()
  const { held } = await openBuilder([reply('m1', propose({ name: 'Robin', model: 'harbour-3' }))], {
    initiateListModels: () => listing.promise,
  })
  await expect.element(field('Name')).toHaveValue('Robin')
  await field('Name').fill('Wren')
  listing.resolve(models)
  await expect.poll(() => held.draft).toMatchObject({ name: 'Wren', model: 'harbour-3' })
})

it('never applies a proposal from a run that ended without an answer', async () => {
  await openBuilder([
    reply('m1', propose({ name: 'Robin' })),
    { ...reply('m2', propose({ name: 'Wren' })), message_kind: 'no_response' },
  ])
  await expect.element(field('Name')).toHaveValue('Robin')
})

it('saves and applies nothing while the stored form can’t be loaded', async () => {
  const listAgentBuilderSessions = vi.fn(() => Promise.reject(new Error('Out')))
  const { saveAgentBuilderDraft, unmount } = await openBuilder([reply('m1', propose({ name: 'Robin' }))], {
    listAgentBuilderSessions,
  })
  await expect.element(page.getByText('Could not load the saved form.', { exact: false })).toBeVisible()
  listAgentBuilderSessions.mockImplementation(() =>
    Promise.resolve([
      {
        session_id: 'c',
        runtime_id: 'claude',
        draft: toStoredAgentDraft({ ...EMPTY_AGENT_DRAFT, name: 'Kept' }, 'm1'),
      },
    ] as never),
  )
  expect(saveAgentBuilderDraft).not.toHaveBeenCalled()
  await button('Try again').click()
  await expect.element(field('Name')).toHaveValue('Kept')
  await unmount()
  expect(saveAgentBuilderDraft).not.toHaveBeenCalled()
})

it('offers to load the messages again instead of an empty conversation', async () => {
  const listChatMessages = vi.fn(() => Promise.reject<ChatMessage[]>(new Error('Out')))
  await openBuilder([], { listChatMessages })
  await expect.element(page.getByText('Could not load this chat')).toBeVisible()
  await expect.element(page.getByText('What should the agent do?')).not.toBeInTheDocument()
  listChatMessages.mockImplementation(() => Promise.resolve([reply('m1', 'Whom should it help?')]))
  await button('Try again').click()
  await expect.element(page.getByText('Whom should it help?')).toBeVisible()
})

it('reports a proposal that can’t be read until the form is edited', async () => {
  await openBuilder([reply('m1', 'Here.<agent_draft>{"name": </agent_draft>')])
  const notice = page.getByText('The last reply has a proposal that could not be read.', { exact: false })
  await expect.element(notice).toBeVisible()
  await field('Name').fill('Mine')
  await expect.element(notice).not.toBeInTheDocument()
})

it('deletes a conversation only after a question, and stays when that fails', async () => {
  const deleteChatSession = vi
    .fn(() => Promise.resolve())
    .mockImplementationOnce(() => Promise.reject(new Error('Busy')))
  await openBuilder([], { deleteChatSession })
  await button('Discard').click()
  const confirm = page.getByRole('alertdialog').getByRole('button', { name: 'Discard' })
  await confirm.click()
  await expect.element(page.getByText('Busy')).toBeInTheDocument()
  expect(went).not.toHaveBeenCalled()
  await confirm.click()
  await expect.poll(() => went.mock.calls).toEqual([['/acme/agents/new']])
})
