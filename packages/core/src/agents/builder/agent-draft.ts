import type { BuilderDraft } from './merge-draft.ts'

/** The form of a new agent. */
export interface AgentDraft extends BuilderDraft {
  /** An address, or an emoji. */
  avatarUrl: string | null
  /** Empty for none. */
  runtimeId: string
  /** Which hosted agent stands behind this one, on the runtimes that host them. */
  qoderAgentId: string
  /** Not on the form: they come with a copied agent. */
  teamIds: ReadonlySet<string>
}

/** Private, until somebody decides who else may let it work. */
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
