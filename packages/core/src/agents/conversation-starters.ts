import type { AgentStarter } from '../types/agent.ts'

/** The longest prompt that a conversation can be started with. */
export const AGENT_CONVERSATION_STARTER_MAX_LENGTH = 4000

export const CONVERSATION_STARTER_LIMITS = { count: 3, label: 80, prompt: AGENT_CONVERSATION_STARTER_MAX_LENGTH }

export const isIncomplete = ({ label, prompt }: AgentStarter): boolean => !label.trim() || !prompt.trim()

/** The lengths in code points, as the server counts them. */
export const starterLengths = ({ label, prompt }: AgentStarter) => ({
  label: Array.from(label).length,
  prompt: Array.from(prompt).length,
})

/** Whether the starter is complete and within the limits. */
export function isStarterValid(starter: AgentStarter): boolean {
  const { label, prompt } = starterLengths(starter)
  const { label: longestLabel, prompt: longestPrompt } = CONVERSATION_STARTER_LIMITS
  return !isIncomplete(starter) && label <= longestLabel && prompt <= longestPrompt
}

export const startersEqual = (left: readonly AgentStarter[], right: readonly AgentStarter[]): boolean =>
  JSON.stringify(left) === JSON.stringify(right)

/** The agent's complete starters, or the fallback list if it has none. */
export function selectConversationStarters(
  configured: readonly AgentStarter[] | null | undefined,
  fallback: readonly AgentStarter[],
): { starters: readonly AgentStarter[]; isFallback: boolean } {
  const complete = configured?.filter((starter) => !isIncomplete(starter)) ?? []
  return complete.length > 0 ? { starters: complete, isFallback: false } : { starters: fallback, isFallback: true }
}
