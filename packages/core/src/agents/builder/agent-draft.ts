import type { BuilderDraft } from './merge-draft.ts'

/** The form of a new agent. */
export interface AgentDraft extends BuilderDraft {
  /** A URL or an emoji. */
  avatarUrl: string | null
  /** The id of the selected runtime. Empty if none is selected. */
  runtimeId: string
  /** The hosted agent behind this one, on runtimes that host agents. */
  qoderAgentId: string
  /** Teams with access to the agent. The form can't edit them. They are only set when an agent is copied. */
  teamIds: ReadonlySet<string>
}

/** The draft for a blank form. New agents are private until their creator shares them. */
export const EMPTY_AGENT_DRAFT: AgentDraft = {
  name: '',
  description: '',
  instructions: '',
  conversationStarters: [],
  avatarUrl: null,
  runtimeId: '',
  qoderAgentId: '',
  model: '',
  thinkingLevel: '',
  serviceTier: '',
  skillIds: new Set(),
  permissionScope: 'private',
  memberIds: new Set(),
  teamIds: new Set(),
}
