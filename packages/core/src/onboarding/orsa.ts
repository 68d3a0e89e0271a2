import { useQueryClient } from '@tanstack/react-query'
import { isOrsaAgent } from '../agents/agent-kinds.ts'
import { hasStatus } from '../api/api-error.ts'
import { api } from '../api/client.ts'
import { useAuthStore } from '../auth/auth-store.ts'
import { refreshAndWait } from '../cache/refresh-and-wait.ts'
import { chatKeys } from '../chat/keys.ts'
import { matchSupportedLocale } from '../i18n/languages.ts'
import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import type { Agent } from '../types/agent.ts'
import type { ChatSession } from '../types/chat.ts'
import { workspaceKeys } from '../workspace/keys.ts'

/** The languages in which onboarding can create content in a workspace. */
export type ContentLang = 'en' | 'zh' | 'ko' | 'ja'

export function pickContentLang(language: string): ContentLang {
  const locale = matchSupportedLocale(language)
  if (locale === 'zh-Hans' || locale === 'zh-Hant') return 'zh'
  return locale === 'ko' || locale === 'ja' ? locale : 'en'
}

/** The assistant's avatar, shown also before the agent exists. */
export const ORSA_PLACEHOLDER_EMOJI = '🐻'

export interface OrsaOnboarding {
  description: string
  instructions: string
  /** Title of the first chat. */
  title: string
  /** Tells the assistant how to begin that chat. */
  opening: string
}

const CONTENT: Record<ContentLang, OrsaOnboarding> = {
  en: {
    description: 'Helps you set up this workspace and its agents.',
    instructions:
      'You are Orsa, the assistant of this workspace. Help people plan work, set up agents and find their way. Answer briefly, and ask before you change anything.',
    title: 'Getting started',
    opening:
      'Greet the person in one sentence. Ask what they want to get done first, then offer to create an agent and a first issue for it.',
  },
  zh: {
    description: '帮你设置这个工作区和其中的智能体。',
    instructions:
      '你是 Orsa，这个工作区的助手。帮助大家规划工作、设置智能体、熟悉产品。回答要简短，更改任何内容之前先询问。',
    title: '开始使用',
    opening: '用一句话问候对方。先问对方最想完成什么，然后提出为此创建一个智能体和第一个议题。',
  },
  ko: {
    description: '이 워크스페이스와 에이전트를 준비하도록 도와요.',
    instructions:
      '당신은 이 워크스페이스의 도우미 Orsa입니다. 작업을 계획하고 에이전트를 설정하고 길을 찾도록 도우세요. 짧게 답하고, 무언가를 바꾸기 전에 먼저 물어보세요.',
    title: '시작하기',
    opening:
      '한 문장으로 인사하세요. 먼저 무엇을 끝내고 싶은지 묻고, 그 일을 맡을 에이전트와 첫 이슈를 만들어 주겠다고 제안하세요.',
  },
  ja: {
    description: 'ワークスペースとエージェントの準備を手伝います。',
    instructions:
      'あなたはこのワークスペースのアシスタント、Orsaです。作業の計画、エージェントの設定、使い方の案内を手伝ってください。短く答え、何かを変更する前に必ず確認してください。',
    title: 'はじめに',
    opening:
      '一文で挨拶してください。最初に何を終わらせたいかを尋ね、そのためのエージェントと最初の課題を作ることを提案してください。',
  },
}

export const getOrsaOnboarding = (language: ContentLang): OrsaOnboarding => CONTENT[language]

/** Whether the user has never chatted with a built-in assistant. Chats with an archived one count. */
export function memberNeedsOrsaSetup(
  agents: readonly Agent[],
  chats: readonly Pick<ChatSession, 'agent_id'>[],
): boolean {
  const assistants = new Set(agents.filter(isOrsaAgent).map(({ id }) => id))
  return !chats.some(({ agent_id }) => assistants.has(agent_id))
}

export interface BootstrapOrsaInput extends OrsaOnboarding {
  workspaceSlug: string
  runtimeId: string
  /** Left out for the runtime's default model. */
  model?: string
}

async function createAssistant(
  { workspaceSlug, runtimeId, model, description, instructions }: BootstrapOrsaInput,
  owner: string,
) {
  const assistant = {
    name: 'Orsa',
    template: 'orsa',
    avatar_url: `emoji:${ORSA_PLACEHOLDER_EMOJI}`,
    runtime_id: runtimeId,
    description,
    instructions,
    ...(model && { model }),
  }
  try {
    return await api.createAgent(assistant, workspaceSlug)
  } catch (error) {
    // Agent names are unique in a workspace, and another member's assistant has this one.
    if (!hasStatus(error, 409) || !owner) throw error
    return api.createAgent({ ...assistant, name: `Orsa (${owner})` }, workspaceSlug)
  }
}

/** Whether the user has not written in this chat yet: it is empty, or holds only the assistant's opening message. */
const isFirstChat = ({ status, last_message }: ChatSession) =>
  status !== 'archived' && (!last_message || last_message.message_kind === 'onboarding_opening')

/**
 * Creates the built-in assistant on a runtime and starts its first chat. A failed attempt can leave the agent, or the
 * agent and the chat, on the server; a retry reuses them instead of creating duplicates.
 */
async function bootstrapOrsa(ws: string, input: BootstrapOrsaInput): Promise<{ chatSession: ChatSession }> {
  const { user } = useAuthStore.getState()
  const { title, opening, workspaceSlug, runtimeId, model = '' } = input
  const agents = await api.listAgents({ workspace_id: ws, include_archived: true }, workspaceSlug)
  const left = agents.find((agent) => isOrsaAgent(agent) && !agent.archived_at && agent.owner_id === user?.id)
  const agent = left
    ? await api.updateAgent(left.id, { runtime_id: runtimeId, model }, workspaceSlug)
    : await createAssistant(input, user?.name ?? '')
  const chats = left ? await api.listChatSessions(workspaceSlug) : []
  const chatSession =
    chats.find((chat) => chat.agent_id === agent.id && isFirstChat(chat)) ??
    (await api.createChatSession({ agent_id: agent.id, title }, workspaceSlug))
  await api.startOrsaOnboarding(chatSession.id, { title, opening }, workspaceSlug)
  return { chatSession }
}

export function useBootstrapOrsa(ws: string) {
  const client = useQueryClient()
  return useWorkspaceMutation<{ chatSession: ChatSession }, Error, BootstrapOrsaInput, unknown>({
    mutationFn: (input) => bootstrapOrsa(ws, input),
    // The chat opens right after this, and needs the new agent.
    onSuccess: ({ chatSession: { id } }) =>
      refreshAndWait(client, [
        workspaceKeys.agents(ws),
        chatKeys.sessions(ws),
        chatKeys.messages(id),
        chatKeys.messagesPage(id),
      ]),
  })
}
