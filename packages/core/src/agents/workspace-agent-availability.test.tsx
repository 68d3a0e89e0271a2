/*
 * Renders the availability hook against a fake API and a fake signed-in user. The table goes
 * through the first answer for each combination of user, members and agents, and the last test
 * checks that an answer survives a refetch.
 */
import { useIsFetching } from '@tanstack/react-query'
import { expect, it } from 'vitest'
import { createStore } from 'zustand'
import { registerAuthStore, type AuthState } from '../auth/auth-store.ts'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import type { Agent } from '../types/agent.ts'
import type { User } from '../types/user.ts'
import { createTestCache, runHook } from '../workspace/testing/hooks.tsx'
import { useWorkspaceAgentAvailability } from './workspace-agent-availability.ts'

/**
 * Open to the whole workspace, so that only the archive date, the role or the missing user can
 * turn the answer into 'none'.
 */
const open: Partial<Agent> = { permission_mode: 'public_to', invocation_targets: [{ target_type: 'workspace' }] }
/**
 * Keeps a request pending for as long as the test runs.
 */
const never = () => new Promise<never>(() => {})
const failing = () => Promise.reject(new Error('no server'))
const members = () => Promise.resolve([{ id: 'm', user_id: 'ann', name: 'Ann', email: '', role: 'member' }])
const agents = (fields: Partial<Agent>) => () =>
  Promise.resolve([{ id: 'a', workspace_id: 'ws', name: 'a', ...fields }])

// The columns are the case, the user's id, the two list requests and the answer. A failed members
// request ends the wait: the role stays unknown, and the agent doesn't count as available.
it.each([
  ['the agents are still read', 'ann', members, never, 'loading'],
  ['the role is still unknown', 'ann', never, agents(open), 'loading'],
  ['an agent is open to all members', 'ann', members, agents(open), 'available'],
  ['that agent is archived', 'ann', members, agents({ ...open, archived_at: '2026-01-01' }), 'none'],
  ['the role can not be had', 'ann', failing, agents(open), 'none'],
  ['nobody is signed in', undefined, members, agents(open), 'none'],
])('when %s', async (_when, userId, listMembers, listAgents, expected) => {
  // The workspace and the user live outside the query cache, so a new cache doesn't reset them and
  // each case sets its own.
  setCurrentWorkspace('acme', 'ws')
  const user = userId ? ({ id: userId } as User) : null
  registerAuthStore(createStore<AuthState>()(() => ({ user }) as AuthState))
  useFakeApi({ listMembers, listAgents })
  const availability = await runHook(createTestCache(), useWorkspaceAgentAvailability)
  await expect.poll(() => availability.current).toBe(expected)
})

it('starts no new wait when the members are asked for again after a failure', async () => {
  setCurrentWorkspace('acme', 'ws')
  registerAuthStore(createStore<AuthState>()(() => ({ user: { id: 'ann' } }) as AuthState))
  useFakeApi({ listMembers: failing, listAgents: agents(open) })
  const cache = createTestCache()
  const seen = await runHook(cache, () => ({ answer: useWorkspaceAgentAvailability(), isReading: useIsFetching() > 0 }))
  // Both first requests must be over, or the fetching seen below could still be theirs.
  await expect.poll(() => seen.current).toEqual({ answer: 'none', isReading: false })
  // From here on both requests hang. The agents keep their earlier data, but the members have none
  // to fall back on.
  useFakeApi({ listMembers: never, listAgents: never })
  void cache.refetchQueries()
  // Without this wait the last check could pass before the refetch has begun.
  await expect.poll(() => seen.current.isReading).toBe(true)
  expect(seen.current.answer).toBe('none')
})
