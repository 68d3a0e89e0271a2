import type { Agent } from '@quorvel/core/types/agent.ts'

// placeholder: the chat platforms through which people reach an agent
export const AgentChannelsSection = (_: { agent: Agent }) => null
