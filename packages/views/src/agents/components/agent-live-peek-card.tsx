// placeholder: the card itself
export const AgentLivePeekCard = ({ agentId }: { agentId: string }) => <span data-actor={agentId} />
