/** The element that holds an agent's apps on its page, which the properties panel scrolls to. */
export const agentAppsSectionId = (agentId: string): string => `agent-apps-${agentId}`
