import { expect, it } from 'vitest'
import { createStore } from 'zustand'
import { type AuthState, registerAuthStore } from '../auth/auth-store.ts'
import { type ApiClient, setApiInstance } from './client.ts'
import { createListed } from './create-listed.ts'
import { overNetwork } from './wordless-failure.ts'

const now = () => new Date().toISOString()
registerAuthStore(createStore(() => ({ user: { id: 'me' } }) as AuthState))

/** A server that creates each squad, but loses the first response. */
function serve(existing: object[]) {
  const squads = [...existing] as { id: string; name: string; workspace_id: string; leader_id: string }[]
  let isFirst = true
  const here = {
    listSquads: async () => squads,
    async createSquad(fields: { name: string; leader_id: string }) {
      const created = { id: `new-${squads.length}`, workspace_id: 'w', creator_id: 'me', created_at: now(), ...fields }
      squads.push(created)
      if (!isFirst) return created
      isFirst = false
      return overNetwork(Promise.reject(new TypeError('Failed to fetch')))
    },
  }
  setApiInstance({ here: () => here } as unknown as ApiClient)
  return squads
}

it('finds the record whose response was lost, among older ones and those of colleagues with the same name', async () => {
  const squads = serve([
    { id: 'old', name: 'Night shift', creator_id: 'me', created_at: '2020-01-01T00:00:00Z' },
    { id: 'theirs', name: 'Night shift', creator_id: 'ana', created_at: now() },
    { id: 'other', name: 'Day shift', creator_id: 'me', created_at: now() },
  ])
  const create = () =>
    createListed('createSquad', [{ name: 'Night shift', leader_id: 'fern' }], (here) => here.listSquads())
  await expect(create()).resolves.toMatchObject({ id: 'new-3' })
  expect(squads).toHaveLength(4)
  // From now on, the same name means another squad.
  await expect(create()).resolves.toMatchObject({ id: 'new-4' })
})
