/** The longest prompt that a conversation can be started with. */
export const AGENT_CONVERSATION_STARTER_MAX_LENGTH = 2000

export const CONVERSATION_STARTER_LIMITS = { count: 3, label: 80, prompt: AGENT_CONVERSATION_STARTER_MAX_LENGTH }
