/**
 * Keys for the user's workspaces and the records of one workspace. Keys of related data share a prefix, so that they
 * can be refetched together.
 */
export const workspaceKeys = {
  list: () => ['workspaces', 'list'] as const,
  /** The prefix for all records of one workspace. */
  all: (ws: string) => ['workspaces', ws] as const,
  myInvitations: () => ['workspaces', 'my-invitations'] as const,
  invitations: (ws: string) => ['workspaces', ws, 'invitations'] as const,
  members: (ws: string) => ['workspaces', ws, 'members'] as const,
  agents: (ws: string) => ['workspaces', ws, 'agents'] as const,
  /** The prefix for the detail entries of all agents. */
  agentDetails: (ws: string) => ['workspaces', ws, 'agent'] as const,
  agent: (ws: string, id: string) => ['workspaces', ws, 'agent', id] as const,
  squads: (ws: string) => ['workspaces', ws, 'squads'] as const,
  squad: (ws: string, id: string) => ['workspaces', ws, 'squads', id] as const,
  squadMembers: (ws: string, id: string) => ['workspaces', ws, 'squads', id, 'members'] as const,
  skills: (ws: string) => ['workspaces', ws, 'skills'] as const,
  shareLinks: (ws: string) => ['workspaces', ws, 'share-links'] as const,
  mcpServers: (ws: string) => ['workspaces', ws, 'mcp-servers'] as const,
}
