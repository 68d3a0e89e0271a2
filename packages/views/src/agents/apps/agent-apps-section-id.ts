/** Element id of the apps section on an agent's page. The properties panel scrolls to it. */
export const agentAppsSectionId = (agentId: string): string => `agent-apps-${agentId}`
