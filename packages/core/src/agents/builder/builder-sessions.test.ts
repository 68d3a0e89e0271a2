import { QueryClient } from '@tanstack/react-query'
import { expect, it, onTestFinished } from 'vitest'
import { useFakeApi } from '../../issues/testing/fake-api.ts'
import { getRequestWorkspace, setCurrentWorkspace } from '../../platform/workspace-identity.ts'
import { agentBuilderSessionListOptions, saveBuilderDraft } from './builder-sessions.ts'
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
  setCurrentWorkspace('other', 'w2')
  await Promise.all(answers)
  expect(sent).toEqual([
    ['Fox', 'acme'],
    ['Fox and owl', 'acme'],
    ['list', 'acme'],
  ])
})
