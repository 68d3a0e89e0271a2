import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { Blocks } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

export interface AgentAppsSectionProps {
  agent: Agent
  canEdit: boolean
  /** Opens the connected apps in the agent's settings. */
  onManage: () => void
}

// placeholder: the apps that an agent acts through, with the account of each
export const AgentAppsSection = (_: AgentAppsSectionProps) => null

// placeholder: in the properties panel, how many apps wait for the viewer's account
export const AgentAppsProperty = (_: { agent: Agent }) => null

// placeholder: which apps an agent may act through
export function AgentAppsTab(_: { agent: Agent }) {
  const { t } = useT('agents')
  return <PlaceholderScreen icon={Blocks} title={t(($) => $.tabs.composio_mcp)} />
}
