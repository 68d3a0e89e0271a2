import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import type { AgentTask, TaskMessage } from '@quorvel/core/types/task.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import '@quorvel/ui/styles.css'
import type { QueryClient } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { signInAs } from '../../testing/sign-in-as.ts'
import { stillNavigation } from '../../testing/still-navigation.ts'
import { WindowProviders } from '../../testing/window-providers.tsx'
// Loaded in advance, because the button imports them on first use and tests shouldn't wait for that.
import './agent-transcript-dialog.tsx'
import './live-transcript-dialog.tsx'

const START = Date.UTC(2026, 0, 1, 9)
export const secondsIn = (seconds: number) => new Date(START + seconds * 1000).toISOString()

export const makeRun = (fields: Partial<AgentTask> = {}): AgentTask => ({
  id: 'run',
  agent_id: 'fern',
  issue_id: 'i',
  status: 'completed',
  trigger_summary: 'Keep both edits when two tabs sync at once',
  trigger_comment_id: 'c',
  attribution: { source: 'comment_source', precise: true, initiator: { name: 'Mira Halvorsen' } },
  branch_name: 'fern/merge-edits',
  created_at: secondsIn(0),
  started_at: secondsIn(0),
  completed_at: secondsIn(100),
  ...fields,
})

type Line = Partial<TaskMessage> & Pick<TaskMessage, 'type'>

/** Adds sequence numbers and times, two seconds apart. */
export const makeMessages = (lines: readonly Line[], firstSeq = 1): TaskMessage[] =>
  lines.map((line, index) => ({
    task_id: 'run',
    seq: firstSeq + index,
    created_at: secondsIn((firstSeq + index) * 2),
    ...line,
  }))

/** Mocks the server for a workspace with the agent Fern. */
export const serveRuns = (answers: Record<string, unknown> = {}) =>
  useFakeApi({
    getBaseUrl: () => 'https://larkwing.example',
    listMembers: async () => [],
    listAgents: async () => [{ id: 'fern', name: 'Fern', avatar_url: 'emoji:🦊' }],
    listSquads: async () => [],
    listTaskMessages: async () => [],
    getTaskContextReceipt: async () => ({}),
    getIssue: async () => undefined,
    ...answers,
  })

export function RunsPage({ client, children }: { client: QueryClient; children: ReactNode }) {
  setCurrentWorkspace('larkwing', 'larkwing')
  signInAs('mira')
  return (
    <WindowProviders client={client} navigation={stillNavigation()} slug="larkwing">
      <div className="bg-page-canvas p-6">{children}</div>
      <Toaster />
    </WindowProviders>
  )
}
