/*
 * Keeps the chats between a person and an agent, and shapes them for clients. sendMessage makes
 * sure that the agent can respond, then hands the message to the open run or queues a new one;
 * reply stores the answer when the run ends and raises the unread count. Messages and runs are
 * linked by task_id, which also decides the order in messagesOf. Events built by chatNews go to
 * the chat's owner alone, and carry records already converted by showChat or showMessage.
 */
import { decodeBuilderInput } from '@quorvel/core/agents/builder/builder-input.ts'
import type { ChatMessage, ChatQuickAction, ChatSession } from '@quorvel/core/types/chat.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { SendChatMessageResponse } from '@quorvel/core/api/endpoints/chat.ts'
import type { Call } from '../engine/call.ts'
import { records, type Stored } from '../engine/records.ts'
import { refuse } from '../engine/refusal.ts'
import type { Store } from '../engine/store.ts'
import { change, insert, tell } from '../engine/write.ts'
import { without } from '../engine/without.ts'
import { agents } from '../families/agents.ts'
import { isRuntimeShared, runtimes } from '../families/runtimes.ts'
import { findFile, showFile } from '../files/files.ts'
import { checkStart, queueRun } from '../runs/runs.ts'
import { openRunsOf } from './open-runs.ts'
import { proposeAgent } from './propose-agent.ts'

/** A conversation of one person, its owner, with one agent. */
export interface StoredChat extends Stored {
  workspace_id: string
  owner_id: string
  agent_id: string
  project_id?: string
  /**
   * Empty until a message provides text for it; see titleOf.
   */
  title: string
  status: 'active' | 'archived'
  pinned?: boolean
  /**
   * reply adds one for each answer. Absent means zero.
   */
  unread_count?: number
  /** The chat is a conversation with the agent builder. */
  is_builder?: boolean
  builder_draft?: Record<string, unknown>
}
export const chats = records<StoredChat>('chat_session', 'chat')

export interface StoredChatMessage extends Stored {
  workspace_id: string
  parent_id: string
  role: ChatMessage['role']
  content: string
  message_kind?: string
  /**
   * Several messages can share a task, because a steered message takes the id of the run that it
   * joins.
   */
  task_id?: string
  wakeup_id?: string
  attachment_ids?: string[]
  failure_reason?: string
  elapsed_ms?: number
  quick_actions?: ChatQuickAction[]
}
export const chatMessages = records<StoredChatMessage>('chat_message', 'message')

/**
 * Returns the chat's messages, oldest first. A queued message is sorted by the start of its run, so that it follows the
 * reply that it waited for.
 */
export function messagesOf(store: Store, { id }: Pick<StoredChat, 'id'>): StoredChatMessage[] {
  const messages = chatMessages.list(store, { parentId: id })
  // The ids travel as one JSON array, so the statement has a single parameter however many
  // messages there are. A message without a task becomes null in it and matches no row. A run that
  // ended without being dispatched counts from its completion.
  const runs = store.db.all<{ id: string; start: string | null }>(
    `SELECT id, coalesce(dispatched_at, completed_at) AS start FROM tasks WHERE id IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(messages.map(({ task_id }) => task_id))],
  )
  // A run that hasn't started gets the largest number, which puts its message at the end.
  const starts = new Map(runs.map((run) => [run.id, run.start ? Date.parse(run.start) : Number.MAX_VALUE]))
  // The later of the two times counts. A message sent at 10:00 whose run starts at 10:05 follows a
  // reply written at 10:04. A message that joins a run in progress keeps its own time, since the
  // run started earlier.
  const timeOf = ({ created_at, task_id = '' }: StoredChatMessage) =>
    Math.max(Date.parse(created_at), starts.get(task_id) ?? 0)
  // The sort is stable, so several waiting messages, which all have the same time, stay in the
  // order of the list.
  return messages.toSorted((a, b) => timeOf(a) - timeOf(b))
}

export function showMessage(store: Store, message: StoredChatMessage): ChatMessage {
  const { parent_id, attachment_ids = [], ...shown } = without(message, 'workspace_id', 'revision', 'updated_at')
  // Files that can't be found are dropped, so an old message still shows with the rest of them.
  const files = attachment_ids.flatMap((id) => findFile(store, id) ?? [])
  return {
    ...shown,
    chat_session_id: parent_id,
    ...(files.length > 0 && { attachments: files.map((file) => showFile(store, file)) }),
  }
}

export function showChat(store: Store, chat: StoredChat): ChatSession {
  // The kickoff message doesn't count as the latest one; a chat with nothing else has null as its
  // last message.
  const last = messagesOf(store, chat).findLast(({ message_kind }) => message_kind !== 'onboarding_kickoff')
  const { unread_count = 0, project_id = null } = chat
  return {
    ...without(chat, 'owner_id', 'revision', 'is_builder', 'builder_draft'),
    project_id,
    pinned: chat.pinned ?? false,
    unread_count,
    has_unread: unread_count > 0,
    last_message: last
      ? {
          role: last.role,
          content: last.content,
          created_at: last.created_at,
          failure_reason: last.failure_reason ?? null,
          message_kind: last.message_kind ?? 'message',
        }
      : null,
  }
}

/** An event that only the chat's owner receives. */
export const chatNews = ({ id, owner_id }: StoredChat, type: string, payload: Record<string, unknown> = {}) => ({
  type: `chat:${type}`,
  payload: { chat_session_id: id, ...payload },
  userIds: [owner_id],
})

/**
 * The event shows the chat as it is after the change, hence next and not the chat that was passed
 * in.
 */
export const changeChat = (call: Call, chat: StoredChat, fields: Partial<StoredChat>, type = 'session_updated') =>
  change(call, chats, chat.id, {
    fields: () => fields,
    announce: (next) => [chatNews(next, type, { session: showChat(call.store, next) })],
  })

export function createChat(call: Call, input: { agent_id: string; project_id?: string; title?: string }): StoredChat {
  // An agent of another workspace gets the same refusal as one that doesn't exist or is archived.
  const agent = agents.find(call.store, input.agent_id)
  if (!agent || agent.workspace_id !== call.workspace.id || agent.archived_at)
    return refuse(422, 'This agent is no longer there.', { code: 'target_unavailable' })
  checkStart(call, agent.id)
  // Spread after the input, so that the input can't set the workspace, the owner or the status.
  const place = { workspace_id: call.workspace.id, owner_id: call.userId, status: 'active' as const }
  return insert<StoredChat>(call, chats, { title: '', ...input, ...place }, (chat) => [
    chatNews(chat, 'session_created', { session: showChat(call.store, chat) }),
  ])
}

/**
 * Stores the message without telling anyone, so callers have to announce it: sendMessage and reply
 * do so directly, and ringChatWakeups after startTurn.
 */
export function addMessage(
  call: Call,
  chat: StoredChat,
  message: Pick<StoredChatMessage, 'role' | 'content'> & Partial<StoredChatMessage>,
): StoredChatMessage {
  return insert<StoredChatMessage>(call, chatMessages, {
    workspace_id: chat.workspace_id,
    parent_id: chat.id,
    ...message,
  })
}

/** Whether a run reads new messages while it works. */
export const listens = (store: Store, { agent_id, status }: Pick<AgentTask, 'agent_id' | 'status'>): boolean =>
  status === 'running' && agents.find(store, agent_id)?.ignores_messages !== true

/** Rejects an agent without a runtime that the user may use, because nobody would ever respond. */
function checkRuntime(call: Call, agentId: string): void {
  // An unknown agent, an agent without a runtime id and an id without a record all end in the
  // first refusal.
  const { runtime_id } = agents.find(call.store, agentId) ?? {}
  const runtime = runtime_id && runtimes.find(call.store, runtime_id)
  if (!runtime) refuse(422, 'This agent has no runtime yet.', { code: 'agent_runtime_required' })
  else if (!isRuntimeShared(call, runtime))
    refuse(403, 'You may not use the runtime of this agent.', { code: 'runtime_access_denied' })
}

/** Returns the start of the message, without link URLs and attachments. */
function titleOf(content: string): string {
  // Attachments and images go first, because the link rule after it would leave their names in the
  // text. "See [the plan](address)" becomes "See the plan".
  const text = content
    .replaceAll(/!\w*\[[^\]]*\]\([^)]*\)/g, '')
    .replaceAll(/\[([^\]]*)\]\([^)]*\)/g, '$1')
    .replaceAll(/\s+/g, ' ')
    .trim()
  // Cuts at 60 characters and drops the last word, which may be incomplete. Text without a space
  // has no such word and keeps all 60.
  return text.length <= 60 ? text : `${text.slice(0, 60).replace(/\s\S*$/, '')}…`
}

/** Stores a user's message. It either goes to the running task or queues a new one. */
export function sendMessage(
  call: Call,
  chat: StoredChat,
  { content, steer = true, attachment_ids = [] }: { content: string; steer?: boolean; attachment_ids?: string[] },
): SendChatMessageResponse {
  const { store } = call
  return store.commit(() => {
    // Both checks come before the first write, so a refused message leaves no trace in the chat.
    checkStart(call, chat.agent_id)
    checkRuntime(call, chat.agent_id)
    const head = openRunsOf(store, chat.id)[0]
    // Steering needs a run that is already running and an agent that reads messages meanwhile.
    // Otherwise the message gets a run of its own, even if the user asked to steer.
    const steered = steer && head !== undefined && listens(store, head)
    const task = steered
      ? head
      : queueRun(call, {
          agentId: chat.agent_id,
          chat_session_id: chat.id,
          source: 'chat',
          trigger_summary: decodeBuilderInput(content),
          ...(chat.is_builder && { practice: { reply: proposeAgent(content) } }),
        }).task
    // Comes after the choice of the task, whose id ties the message to its run.
    const message = addMessage(call, chat, { role: 'user', content, task_id: task.id, attachment_ids })
    tell(call, [chatNews(chat, 'message', { message: showMessage(store, message) })])
    // A title once set stays. If the first message holds nothing but attachments, the title
    // remains empty and the next message supplies it.
    const title = chat.title || titleOf(content)
    // Writing in an archived chat makes it active again.
    changeChat(call, chat, { title, status: 'active' })
    // The first message in an idle chat is neither steered nor queued, as nothing is ahead of it.
    return {
      message_id: message.id,
      task_id: task.id,
      message_task_id: task.id,
      message_created_at: message.created_at,
      created_at: task.created_at,
      steered,
      supports_queue: true,
      queued: !steered && head !== undefined,
      attachment_ids: attachment_ids.filter((id) => findFile(store, id)),
    }
  })
}

/** Stores the agent's reply at the end of a run. */
export function reply(
  call: Call,
  chatId: string,
  answer: Pick<StoredChatMessage, 'content'> & Partial<StoredChatMessage>,
  /** The client should wait for suggestions, which are sent after the reply. */
  quick_actions_pending = false,
): StoredChatMessage | undefined {
  const { store, workspace } = call
  const chat = chats.find(store, chatId)
  // If the chat can't be found when the run ends, the answer is dropped without an error.
  if (!chat) return undefined
  // The answer is spread last, so it can replace the default message_kind.
  const message = addMessage(call, chat, { role: 'assistant', message_kind: 'message', ...answer })
  const { id: message_id, created_at, content } = message
  const { task_id, elapsed_ms, message_kind } = message
  changeChat(call, chat, { unread_count: (chat.unread_count ?? 0) + 1 })
  // Two events for two purposes: "done" carries the full reply for the open chat, "reply" a short
  // notice with the agent's name and the first 200 characters.
  tell(call, [
    chatNews(chat, 'done', {
      message_id,
      created_at,
      content,
      task_id,
      elapsed_ms,
      message_kind,
      quick_actions_pending,
    }),
    chatNews(chat, 'reply', {
      workspace_id: workspace.id,
      message_id,
      title: agents.find(store, chat.agent_id)?.name ?? chat.title,
      body: content.slice(0, 200),
    }),
  ])
  return message
}
