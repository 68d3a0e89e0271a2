// placeholder: the card itself
export const AgentProfileCard = ({ agentId }: { agentId: string }) => <span data-actor={agentId} />
