/*
 * Repeats a create whose response was lost and expects the skill that the list and detail requests
 * find. createSkill rejects on each call, so the retry can't succeed by creating.
 */
import { QueryClient } from '@tanstack/react-query'
import { expect, it, onTestFinished } from 'vitest'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import { getRequestWorkspace, setCurrentWorkspace } from '../platform/workspace-identity.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import { createSkillOnce } from './skill-cache.ts'

it('finds the skill of a lost response in its own workspace, although the window has switched to another one', async () => {
  onTestFinished(() => setCurrentWorkspace(null, null))
  const client = new QueryClient()
  client.setQueryData(workspaceKeys.skills('w1'), [])
  useFakeApi({
    createSkill: () => Promise.reject(new TypeError('Failed to fetch')),
    listSkills: async () => [{ id: 's', name: 'Tone' }],
    getSkill: async (id: string) => ({ id, slug: getRequestWorkspace().slug }),
  })
  const attempt = () => createSkillOnce(client, 'w1', { name: 'Tone' } as Parameters<typeof createSkillOnce>[2])
  setCurrentWorkspace('acme', 'w1')
  await expect(attempt()).rejects.toThrow('Failed to fetch')
  // The retry starts in acme and is awaited only after the switch. If getSkill ran under the
  // window's current workspace, the slug would be 'other'.
  const retry = attempt()
  setCurrentWorkspace('other', 'w2')
  await expect(retry).resolves.toEqual({ id: 's', slug: 'acme' })
})
