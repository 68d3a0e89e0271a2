/*
 * Runs the invitations page in a browser against a fake API and a signed-in user, and checks what
 * becomes of an invitation link. A test passes its server answers to open and then works the page
 * through roles and visible text. The answers are functions that read changing variables or queued
 * results, so a later request can see a different state than the first.
 */
import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { type AuthState, registerAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import type { User } from '@quorvel/core/types/user.ts'
import type { Invitation, Workspace } from '@quorvel/core/types/workspace.ts'
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { createStore } from 'zustand'
import { stillNavigation } from '../testing/still-navigation.ts'
import { testCache } from '../testing/test-cache.ts'
import { WindowProviders } from '../testing/window-providers.tsx'
import { InvitationsPage } from './invitations-page.tsx'

/**
 * The id doubles as the workspace's id and name, so invitation('Chess') can be found on the page
 * by the text Chess. Entries in fields override these defaults.
 */
const invitation = (id: string, fields: Partial<Invitation> = {}): Invitation => ({
  id,
  workspace_id: id,
  workspace_name: id,
  inviter_name: 'Tom',
  role: 'member',
  ...fields,
})

/**
 * Sets up the session and the API before rendering, because the page sends its requests as soon as
 * it mounts. Entries in server are spread last and so replace the defaults. Returns the push spy,
 * which shows where the page navigated.
 */
async function open(server: Record<string, unknown>, invitationId?: string) {
  const session = createStore<Pick<AuthState, 'user' | 'setUser'>>()((set) => ({
    user: { id: 'me', email: 'mira@team.example', name: 'Mira' },
    setUser: (user) => set({ user }),
  }))
  // The store holds just two fields of AuthState, and the cast gets it past the type check.
  registerAuthStore(session as never)
  const push = vi.fn()
  useFakeApi({
    listWorkspaces: async () => [{ id: 'Chess', slug: 'chess', name: 'Chess' }],
    markOnboardingComplete: async (): Promise<Partial<User>> => ({ id: 'me', onboarded_at: '2026-01-01' }),
    ...server,
  })
  await render(
    <WindowProviders client={testCache()} navigation={stillNavigation({ push })} slug="">
      <InvitationsPage invitationId={invitationId} />
    </WindowProviders>,
  )
  return push
}

it('puts the invitation of a link first, and leads into the workspace that was joined', async () => {
  // Chess is second here, so the check of the first list item passes only if the page moves it to
  // the front.
  let left = [invitation('Rowing'), invitation('Chess', { role: 'admin' })]
  // Assigns a new array, and listMyInvitations reads the variable when called, so the next request
  // no longer contains the answered invitation.
  const answer = (id: string) => void (left = left.filter((entry) => entry.id !== id))
  let workspaces: Partial<Workspace>[] = []
  const declineInvitation = vi.fn(async (id: string) => answer(id))
  // The queue order matters: the first click on Join is refused with 409, and the second succeeds.
  const acceptInvitation = vi
    .fn()
    .mockRejectedValueOnce(new ApiError('The workspace is full', 409, ''))
    .mockImplementationOnce(async (id: string) => {
      answer(id)
      // The workspace exists from this moment on. Its slug appears nowhere else in these answers,
      // so reaching /chess/issues requires the workspaces to be read after joining.
      workspaces = [{ id: 'Chess', slug: 'chess', name: 'Chess' }]
    })
  const push = await open(
    {
      listMyInvitations: async () => left,
      // Index 1 is Chess as long as Rowing is still in the list.
      getInvitation: async () => left[1],
      declineInvitation,
      acceptInvitation,
      listWorkspaces: async () => workspaces,
    },
    'Chess',
  )
  await expect.element(page.getByRole('listitem').first()).toHaveTextContent(/Chess.*Tom invites you as an admin/)
  // nth counts from 0, so this is the second Decline button. It belongs to Rowing, because Chess
  // has moved up.
  await page.getByRole('button', { name: 'Decline' }).nth(1).click()
  await expect.element(page.getByText('Rowing')).not.toBeInTheDocument()
  expect(declineInvitation).toHaveBeenCalledWith('Rowing')
  await page.getByRole('button', { name: 'Join' }).click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('The workspace is full')
  // Pressing the same button again also shows that a refused attempt leaves the row usable.
  await page.getByRole('button', { name: 'Join' }).click()
  // Navigation follows the answer asynchronously, and a plain expect on a spy does not wait, so it
  // is polled.
  await vi.waitFor(() => expect(push).toHaveBeenCalledWith('/chess/issues'))
})

it('says why a link leads nowhere, and never that there are no invitations while it does not know', async () => {
  const listMyInvitations = vi.fn(async (): Promise<Invitation[]> => [])
  // Only the first call fails. An automatic retry would get the empty list and the error heading
  // would never show, so this test needs a cache that does not retry.
  listMyInvitations.mockRejectedValueOnce(new ApiError('Down', 503, ''))
  await open({ listMyInvitations, getInvitation: async () => invitation('Old', { status: 'revoked' }) }, 'Old')
  await expect.element(page.getByRole('heading', { name: 'Could not load your invitations' })).toBeVisible()
  // The second request yields an empty list, so the page may now say so, and the revoked status
  // supplies the reason.
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.element(page.getByRole('heading', { name: 'No invitations' })).toBeVisible()
  await expect.element(page.getByText(/was withdrawn/)).toBeVisible()
})
