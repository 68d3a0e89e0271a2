export const AGENT_DESCRIPTION_MAX_LENGTH = 255

/**
 * The length of a description in code points, as the server counts it: an emoji outside the basic plane is one
 * character.
 */
export const agentDescriptionLength = (description: string): number => Array.from(description).length

export const isAgentDescriptionWithinLimit = (description: string): boolean =>
  agentDescriptionLength(description) <= AGENT_DESCRIPTION_MAX_LENGTH
