/*
 * Plays onboarding through in a browser page against a fake API, checking what the user sees as
 * well as what the server is asked to store. Each test goes through `begin`, which signs a user
 * in, installs the API, renders the flow and hands back the API's functions for later assertions.
 * A test passes just the server functions whose answers matter to it, and these replace the
 * defaults. Failures are staged with `mockRejectedValueOnce`, so that pressing the same button
 * again shows what a retry repeats and what it reuses.
 */
import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { type AuthState, registerAuthStore, useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { configStore } from '@quorvel/core/config/config-store.ts'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import type { User } from '@quorvel/core/types/user.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { createStore } from 'zustand'
import { stillNavigation } from '../testing/still-navigation.ts'
import { testCache } from '../testing/test-cache.ts'
import { WindowProviders } from '../testing/window-providers.tsx'
import { OnboardingFlow, type OnboardingFlowProps } from './onboarding-flow.tsx'

const person: User = { id: 'me', email: 'mira@team.example', name: 'Mira' }
/**
 * The default `createWorkspace` lays the request over this object, so a created workspace gets its
 * own name and slug but keeps the id "home".
 */
const home: Workspace = { id: 'home', slug: 'home', name: 'Home', issue_prefix: 'HOM' }

/**
 * The store and the API have to be in place before `render`, because `OnboardingFlow` throws when
 * no user is signed in. `server` is spread last and therefore wins over the defaults, and the
 * returned object holds the functions that were really installed, overrides included.
 */
async function begin(server: Record<string, unknown>, props: Partial<OnboardingFlowProps> = {}) {
  // A working `setUser` and not a spy, so that a test can read back from the store what a save has
  // left there.
  const session = createStore<Pick<AuthState, 'user' | 'setUser'>>()((set) => ({
    user: person,
    setUser: (user) => set({ user }),
  }))
  registerAuthStore(session as never)
  const api = {
    listWorkspaces: vi.fn(async (): Promise<Workspace[]> => []),
    listRuntimes: vi.fn(async (): Promise<Partial<AgentRuntime>[]> => []),
    updateMe: vi.fn(async (patch: Partial<User>) => ({ ...person, ...patch })),
    createWorkspace: vi.fn(async (workspace: Partial<Workspace>) => ({ ...home, ...workspace })),
    markOnboardingComplete: vi.fn(async () => ({ ...person, onboarded_at: '2026-01-01' })),
    ...server,
  }
  useFakeApi(api)
  const onComplete = vi.fn()
  await page.viewport(1100, 800)
  await render(
    <WindowProviders client={testCache()} navigation={stillNavigation()} slug="">
      <div className="h-screen">
        <OnboardingFlow onComplete={onComplete} {...props} />
      </div>
      <Toaster />
    </WindowProviders>,
  )
  return { ...api, onComplete }
}

/**
 * Button names often carry the workspace's name, as in "Create Second", so finding the button also
 * proves that the form has taken over the typed text.
 */
const press = (name: string | RegExp) => page.getByRole('button', { name }).click()

// `listRuntimes` stays empty here, so the last step can only be skipped, and `finish` takes the
// path that creates a guide issue.
it('leads without a runtime to one guide, also when the end has to be tried twice', async () => {
  const createIssue = vi.fn(async () => ({ id: 'i1', identifier: 'HOM-1' }))
  // The first completion fails after the issue was created. That is the moment in which a careless
  // retry would create a second issue.
  const markOnboardingComplete = vi
    .fn()
    .mockRejectedValueOnce(new ApiError('Not now', 503, ''))
    .mockResolvedValue({ ...person, onboarded_at: '2026-01-01' })
  const { updateMe, createWorkspace, onComplete } = await begin({ createIssue, markOnboardingComplete })
  await press('Get started')
  await page.getByRole('radio', { name: 'Other' }).click()
  // No field is clicked first. The keys go to whatever has focus, so this also checks that
  // choosing "Other" moves focus to its text field.
  await userEvent.keyboard('Gardener')
  await page.getByRole('checkbox', { name: 'Ship code' }).click()
  await press('Continue')

  await page.getByRole('textbox', { name: 'Name' }).fill('Larkfield')
  await userEvent.keyboard('{Enter}')
  // Slug and prefix come from the name alone: "Larkfield" gives "larkfield" and "LAR". Enter has
  // submitted the form without its button.
  expect(createWorkspace).toHaveBeenCalledWith({ name: 'Larkfield', slug: 'larkfield', issue_prefix: 'LAR' })

  await press('Skip for now')
  await expect.element(page.getByText('Not now')).toBeVisible()
  // The user must not leave the flow while the server doesn't know that onboarding is complete.
  expect(onComplete).not.toHaveBeenCalled()
  await press('Skip for now')
  await vi.waitFor(() => expect(onComplete).toHaveBeenCalled())
  expect(onComplete.mock.calls[0]?.[1]).toEqual({ kind: 'issue', issueRef: 'HOM-1' })
  // Two presses, one issue: the second try goes straight to the completion.
  expect(createIssue).toHaveBeenCalledOnce()
  expect(createIssue.mock.calls[0]).toMatchObject([
    { title: 'Connect your first agent', assignee_id: 'me' },
    'larkfield',
  ])
  // Every change sends the whole questionnaire, so the last call is the one that holds the full
  // word and the earlier answers too.
  expect(updateMe.mock.lastCall?.[0].onboarding_questionnaire).toMatchObject({
    role: 'other',
    role_other: 'Gardener',
    use_case: ['ship_code'],
  })
})

it('leads from step to step by keyboard alone', async () => {
  await begin({})
  await expect.element(page.getByRole('button', { name: 'Get started' })).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  // Waits for the new step before the next key, which would otherwise still go to the old one.
  await expect.element(page.getByRole('heading', { name: 'What do you do?' })).toBeVisible()
  // Tab followed by a space: the first moves focus into the radio group, the second checks the
  // option that has it.
  await userEvent.keyboard('{Tab} ')
  await expect.element(page.getByRole('radio').first()).toBeChecked()
  await page.getByRole('button', { name: 'Continue' }).click()
  await expect.element(page.getByRole('textbox', { name: 'Name' })).toHaveFocus()
  await userEvent.keyboard('Larkfield{Enter}')
  await expect.element(page.getByRole('heading', { name: 'Meet your assistant' })).toBeVisible()
  await userEvent.keyboard('{Tab}')
  expect(page.getByRole('main').element().contains(document.activeElement)).toBe(true)
})

// Setup has three server steps: agent, chat, start. The first try fails at the chat and the second
// at the start, so the third must find both the agent and the chat that are already there.
it('sets the assistant up in the new workspace, and uses what a failed try has left', async () => {
  // `listAgents` returns this same array, so an agent created in one try is visible to the next.
  // `chats` works alike.
  const agents: { id: string; template: string; owner_id: string }[] = []
  const createAgent = vi.fn(async (_agent: object, _slug: string) => {
    agents.push({ id: 'orsa', template: 'orsa', owner_id: 'me' })
    return agents[0]
  })
  const chats: { id: string; agent_id: string }[] = []
  // The staged rejection takes the place of the first call's implementation, so that call adds no
  // chat. The second call does.
  const createChatSession = vi
    .fn(async () => {
      chats.push({ id: 's1', agent_id: 'orsa' })
      return chats[0]
    })
    .mockRejectedValueOnce(new ApiError('Too busy', 503, ''))
  const startOrsaOnboarding = vi
    .fn(async () => ({ started: true }))
    .mockRejectedValueOnce(new ApiError('Still too busy', 503, ''))
  const { onComplete, markOnboardingComplete } = await begin(
    {
      // The offline runtime comes first, so a flow that simply took the first entry would send
      // "r0" and fail the check for "r1" below.
      listRuntimes: async () => [
        { id: 'r0', name: 'Codex', provider: 'codex', status: 'offline', owner_id: 'me' },
        { id: 'r1', name: 'Claude', provider: 'claude', status: 'online', owner_id: 'me' },
      ],
      listAgents: async () => agents,
      updateAgent: async () => agents[0],
      createAgent,
      listChatSessions: async () => chats,
      createChatSession,
      startOrsaOnboarding,
    },
    { mode: 'new_workspace' },
  )
  await page.getByRole('textbox', { name: 'Name' }).fill('Second')
  await press('Create Second')
  await press('Start with Orsa')
  await expect.element(page.getByText('Too busy')).toBeVisible()
  await press('Start with Orsa')
  await expect.element(page.getByText('Still too busy')).toBeVisible()
  await press('Start with Orsa')
  await vi.waitFor(() => expect(onComplete).toHaveBeenCalled())
  expect(onComplete.mock.calls[0]?.[1]).toEqual({ kind: 'chat', sessionId: 's1' })
  expect(createAgent).toHaveBeenCalledOnce()
  expect(createAgent.mock.calls[0]).toMatchObject([{ runtime_id: 'r1' }, 'second'])
  // One call was rejected and one succeeded. The third try found "s1" in the list and made no
  // call.
  expect(createChatSession).toHaveBeenCalledTimes(2)
  expect(createChatSession).toHaveBeenLastCalledWith({ agent_id: 'orsa', title: 'Getting started' }, 'second')
  expect(markOnboardingComplete).toHaveBeenCalledWith({ completion_path: 'full', workspace_id: 'home' })
})

// Saves stay unanswered until the test answers them, which makes visible how many are under way at
// once.
it('keeps answers in the order in which they were given', async () => {
  const saves: { patch: Partial<User>; answer: () => void }[] = []
  await begin({
    updateMe: (patch: Partial<User>) =>
      new Promise((resolve) => saves.push({ patch, answer: () => resolve({ ...person, ...patch }) })),
  })
  await press('Get started')
  const sent = () => saves.map(({ patch }) => patch.onboarding_questionnaire?.['role'])
  for (const name of ['Design', 'Writing', 'Research']) await page.getByRole('radio', { name }).click()
  // Three choices, but one request: while a save is pending, later answers wait.
  expect(sent()).toEqual(['designer'])
  saves[0]!.answer()
  // Once the first is answered, only the newest state is sent. "Writing" was overtaken by
  // "Research" and never reaches the server.
  await expect.poll(sent).toEqual(['designer', 'research'])
  saves[1]!.answer()
  // The store ends with the reply to the last save, not with an older one.
  await expect.poll(() => useAuthStore.getState().user?.onboarding_questionnaire?.['role']).toBe('research')
})

it('offers the workspace that somebody has already', async () => {
  const { onComplete, markOnboardingComplete } = await begin({ listWorkspaces: async () => [home] })
  await press('Get started')
  await press('Skip')
  await page.getByRole('radio', { name: /^Home/ }).click()
  await expect.element(page.getByRole('button', { name: 'Open Home' })).toBeEnabled()
  // Goes back by the progress rail and then by the Back button, so that both ways lead to the
  // welcome step, where the shortcut to an existing workspace is.
  await page.getByRole('group', { name: 'First steps' }).getByRole('button', { name: 'About you' }).click()
  await press('Back')
  await press('Go to my workspace')
  // No destination is passed on this path, since neither a chat nor an issue was created.
  await vi.waitFor(() => expect(onComplete).toHaveBeenCalledWith(home))
  expect(markOnboardingComplete).toHaveBeenCalledWith({ completion_path: 'skip_existing', workspace_id: 'home' })
})

it('keeps all fields when the address is taken, until the address changes', async () => {
  const createWorkspace = vi.fn().mockRejectedValue(new ApiError('Taken', 409, ''))
  await begin({ createWorkspace }, { mode: 'new_workspace' })
  const address = page.getByRole('textbox', { name: 'Address' })
  const fault = page.getByText('Another workspace has this address. Choose another one.')
  await page.getByRole('textbox', { name: 'Name' }).fill('Larkfield')
  await press('Create Larkfield')
  await expect.element(fault).toBeVisible()
  await expect.element(address).toHaveAttribute('aria-invalid', 'true')
  await expect.element(page.getByRole('button', { name: 'Create workspace' })).toBeDisabled()
  // The text ends as the very address that was refused. The error still has to go, because it is
  // cleared by the edit and not by comparing addresses; somebody else may have freed the address
  // meanwhile.
  await address.fill('larkfields')
  await address.fill('larkfield')
  await expect.element(fault).not.toBeInTheDocument()
  await expect.element(page.getByRole('button', { name: 'Create Larkfield' })).toBeEnabled()
})

it('offers a browser the desktop application, and connects a machine from its terminal', async () => {
  configStore.getState().setDaemonConfig({ daemonSetupTarget: 'cloud' })
  const runtimes: Partial<AgentRuntime>[] = []
  // Keeps the test from opening a real window, and records the arguments.
  const openWindow = vi.spyOn(window, 'open').mockReturnValue(null)
  // Makes the first press of the start button fail, before any agent is created.
  const listAgents = vi
    .fn()
    .mockRejectedValueOnce(new ApiError('Not now', 503, ''))
    .mockResolvedValue([])
  const createAgent = vi.fn(async () => ({ id: 'orsa' }))
  const { onComplete } = await begin(
    {
      // A copy for each request, so that the later `push` calls don't change a list that the page
      // already holds.
      listRuntimes: async () => [...runtimes],
      listAgents,
      createAgent,
      createChatSession: async () => ({ id: 's1' }),
      startOrsaOnboarding: async () => ({ started: true }),
    },
    { runtimeInstructions: <p>Install the tool first.</p> },
  )
  await expect
    .element(page.getByRole('link', { name: 'Download the desktop app' }))
    .toHaveAttribute('href', '/download')
  await press('Continue in the browser')
  await press('Skip')
  await page.getByRole('textbox', { name: 'Name' }).fill('Larkfield')
  await press('Create Larkfield')

  await press(/^Use the desktop app/)
  expect(openWindow).toHaveBeenCalledWith('/download', '_blank', 'noopener,noreferrer')
  await press('Show commands')
  const dialog = page.getByRole('dialog')
  await expect.element(dialog.getByText('Install the tool first.')).toBeVisible()
  await expect.element(dialog.getByText('quorvel setup')).toBeVisible()
  const start = dialog.getByRole('button', { name: 'Start with Orsa' })
  // Without a runtime there is nothing on which the assistant could run.
  await expect.element(start).toBeDisabled()

  // Both runtimes share this `daemon_id`, so they count as one machine although the dialog lists
  // two tools.
  const machine = { daemon_id: 'd1', owner_id: 'me', status: 'online' } as const
  // Nothing tells the page about the new entries. It has to ask for the list again while the
  // dialog is open.
  runtimes.push({ ...machine, id: 'r1', name: 'Claude', provider: 'claude' })
  runtimes.push({ ...machine, id: 'r2', name: 'Codex', provider: 'codex' })
  await expect.element(dialog.getByText('1 machine connected')).toBeVisible()
  await dialog.getByRole('button', { name: /^Codex/ }).click()
  await start.click()
  await expect.element(page.getByText('Not now')).toBeVisible()
  // Codex isn't chosen again, so "r2" in the last check shows that the choice outlives a failed
  // try.
  await start.click()
  await vi.waitFor(() => expect(onComplete).toHaveBeenCalled())
  expect(createAgent).toHaveBeenCalledWith(expect.objectContaining({ runtime_id: 'r2' }), 'larkfield')
})
