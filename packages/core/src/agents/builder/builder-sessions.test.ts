/*
 * Runs `saveBuilderDraft` and the session queries with a real QueryClient and a fake API. The
 * first test records the order of the requests and the workspace in which they ran, the second
 * looks at the cached conversation after a save.
 */
import { QueryClient } from '@tanstack/react-query'
import { expect, it, onTestFinished } from 'vitest'
import { useFakeApi } from '../../issues/testing/fake-api.ts'
import { getRequestWorkspace, setCurrentWorkspace } from '../../platform/workspace-identity.ts'
import { agentBuilderSessionListOptions, agentBuilderSessionOptions, saveBuilderDraft } from './builder-sessions.ts'
import type { StoredAgentDraft } from './stored-agent-draft.ts'

it('saves the last draft in its own workspace, although the window has switched to another one', async () => {
  onTestFinished(() => setCurrentWorkspace(null, null))
  const client = new QueryClient()
  const sent: unknown[] = []
  useFakeApi({
    async saveAgentBuilderDraft(_id: string, { name }: StoredAgentDraft) {
      sent.push([name, getRequestWorkspace().slug])
    },
    async listAgentBuilderSessions() {
      sent.push(['list', getRequestWorkspace().slug])
      return []
    },
  })
  const save = (name: string) => saveBuilderDraft(client, 'w1', 'c', { name } as StoredAgentDraft)
  setCurrentWorkspace('acme', 'w1')
  const answers = [save('Fox'), save('Fox and owl'), client.query(agentBuilderSessionListOptions('w1'))]
  // The second save still waits for the first, and the list waits for the second. Both go out
  // after this switch and yet belong to 'acme', because they use the `api.here()` that was taken
  // before it.
  setCurrentWorkspace('other', 'w2')
  await Promise.all(answers)
  expect(sent).toEqual([
    ['Fox', 'acme'],
    ['Fox and owl', 'acme'],
    ['list', 'acme'],
  ])
})

it('shows the last draft at once when its conversation is opened again, also while another tab has it open', async () => {
  const client = new QueryClient()
  useFakeApi({ saveAgentBuilderDraft: async () => {} })
  const { queryKey } = agentBuilderSessionOptions('w1', 'c')
  // The entry has to exist before the save, whose updater passes a missing entry through
  // unchanged.
  client.setQueryData(queryKey, { session_id: 'c', runtime_id: 'r', draft: { name: 'Fox' } })
  await saveBuilderDraft(client, 'w1', 'c', { name: 'Fox and owl' } as StoredAgentDraft)
  expect(client.getQueryData(queryKey)).toMatchObject({ draft: { name: 'Fox and owl' } })
})
