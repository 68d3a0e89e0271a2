import '@quorvel/ui/styles.css'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import type { ChatMessage } from '@quorvel/core/types/chat.ts'
import type { TaskMessage } from '@quorvel/core/types/task.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import type { QueryClient } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { signInAs } from '../../testing/sign-in-as.ts'
import { stillNavigation } from '../../testing/still-navigation.ts'
import { WindowProviders } from '../../testing/window-providers.tsx'

const WORKSPACE = 'larkwing'
const navigation = stillNavigation({ pathname: `/${WORKSPACE}/chat` })

const text = 'The planner reads each visit twice, so the later edit wins. '

/**
 * Creates a conversation with questions and answers of different lengths. The run of each answer has an id that ends
 * with the message's number.
 */
export const makeTalk = (count: number, first = 0): ChatMessage[] =>
  Array.from({ length: count }, (_, index) => {
    const at = first + index
    const isQuestion = at % 2 === 0
    return {
      id: `m${at}`,
      chat_session_id: 's',
      role: isQuestion ? 'user' : 'assistant',
      content: isQuestion ? `Question ${at}` : `Answer ${at}. ${text.repeat(1 + (at % 5) * 2)}`,
      task_id: `t${isQuestion ? at + 1 : at}`,
      created_at: new Date(Date.UTC(2026, 0, 1) + at * 60_000).toISOString(),
      ...(!isQuestion && { elapsed_ms: 42_000 }),
    }
  })

/** Simulates a server that returns these transcripts by the id of their run. */
export function serveTranscripts(transcripts: Record<string, TaskMessage[]> = {}): void {
  setCurrentWorkspace(WORKSPACE, WORKSPACE)
  signInAs('mira')
  useFakeApi({
    getBaseUrl: () => 'https://larkwing.example',
    listTaskMessages: async (id: string) => transcripts[id] ?? [],
    listMembers: async () => [],
    listAgents: async () => [],
    listSquads: async () => [],
    listWorkspaces: async () => [],
  })
}

/** Renders children in a container with the size of the chat window. */
export const ChatFrame = ({ cache, children }: { cache: QueryClient; children: ReactNode }) => (
  <WindowProviders client={cache} navigation={navigation} slug={WORKSPACE}>
    <div style={{ height: 600, width: 480, display: 'flex', flexDirection: 'column' }}>{children}</div>
    <Toaster />
  </WindowProviders>
)
