import { chats, createChat, messagesOf, type StoredChat } from '../chat/chats.ts'
import type { WorkspaceCall } from '../engine/call.ts'
import { optional, readFields, text } from '../engine/fields.ts'
import { findHere } from '../engine/find-here.ts'
import { gone } from '../engine/refusal.ts'
import { forMembers, inWorkspace } from '../engine/routes.ts'
import { change, insert } from '../engine/write.ts'
import { agents, type StoredAgent } from './agents.ts'
import { runtimes } from './runtimes.ts'

/** Returns a conversation with the agent builder. It is a chat with a hidden agent on a runtime that the user has chosen. */
function found({ store, params, userId }: WorkspaceCall): StoredChat {
  const chat = chats.find(store, params['id'] ?? '')
  return chat?.is_builder && chat.owner_id === userId ? chat : gone('conversation')
}

const runtimeIn = (call: WorkspaceCall): string => {
  const { runtime_id } = readFields({ runtime_id: text(1) }, call.body, true)
  return findHere(call, runtimes, runtime_id as string).id
}

export const agentBuilderRoutes = [
  forMembers('GET /api/agent-builder/sessions', ({ store, workspace, userId }) => ({
    // Omits conversations in which nothing was written or filled in.
    sessions: chats
      .list(store, { workspaceId: workspace.id, ownerId: userId })
      .filter((chat) => chat.is_builder && chat.status === 'active')
      .filter((chat) => chat.builder_draft ?? messagesOf(store, chat).length > 0)
      .map((chat) => ({
        session_id: chat.id,
        runtime_id: agents.find(store, chat.agent_id)?.runtime_id ?? '',
        ...(chat.builder_draft && { draft: chat.builder_draft }),
        updated_at: chat.updated_at,
        last_message_at: messagesOf(store, chat).at(-1)?.created_at,
      })),
  })),
  forMembers('POST /api/agent-builder/sessions', (call) =>
    call.store.commit(() => {
      const { model } = readFields({ model: optional(text()) }, call.body, true) as { model?: string }
      const helper = insert<StoredAgent>(call, agents, {
        workspace_id: call.workspace.id,
        owner_id: call.userId,
        name: 'Agent builder',
        runtime_id: runtimeIn(call),
        is_hidden: true,
        ...(model && { model }),
      })
      const chat = createChat(call, { agent_id: helper.id })
      return { session_id: change(call, chats, chat.id, { fields: () => ({ is_builder: true }) }).id }
    }),
  ),
  inWorkspace('PUT /api/agent-builder/sessions/:id/draft', (call) => {
    change(call, chats, found(call).id, { fields: () => ({ builder_draft: call.body }) })
  }),
  inWorkspace('PATCH /api/agent-builder/sessions/:id/runtime', (call) => {
    const runtime_id = runtimeIn(call)
    change(call, agents, found(call).agent_id, { fields: () => ({ runtime_id }) })
    return { runtime_id }
  }),
]
