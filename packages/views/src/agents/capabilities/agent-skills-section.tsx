import type { Agent } from '@quorvel/core/types/agent.ts'

export interface AgentSkillsSectionProps {
  agent: Agent
  canEdit: boolean
  /** Opens the skills in the agent's settings. */
  onManage: () => void
}

// placeholder: the skills of an agent on its page, to add and to remove
export const AgentSkillsSection = (_: AgentSkillsSectionProps) => null
