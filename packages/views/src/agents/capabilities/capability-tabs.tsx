import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { BookOpenText, Braces, SquareTerminal, Wrench } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

interface AgentTabProps {
  agent: Agent
  onDirtyChange: (dirty: boolean) => void
}

interface SavedTabProps extends AgentTabProps {
  /** Rejects if the server refuses the change. */
  onSave: (changes: Partial<Agent>) => Promise<unknown>
}

interface RuntimeTabProps {
  agent: Agent
  runtime: AgentRuntime | undefined
  currentUserId: string | null
  canEdit: boolean
}

// placeholder: the environment variables of an agent, which are only read on demand
export function EnvTab(_: AgentTabProps) {
  const { t } = useT('agents')
  return <PlaceholderScreen icon={Braces} title={t(($) => $.tabs.environment)} />
}

// placeholder: further arguments for the agent program
export function CustomArgsTab(_: SavedTabProps & { runtimeDevice: AgentRuntime | undefined }) {
  const { t } = useT('agents')
  return <PlaceholderScreen icon={SquareTerminal} title={t(($) => $.tabs.custom_args)} />
}

// placeholder: the skills of an agent, those of the workspace and those on the runtime's machine
export function SkillsTab(_: RuntimeTabProps) {
  const { t } = useT('agents')
  return <PlaceholderScreen icon={BookOpenText} title={t(($) => $.tabs.skills)} />
}

// placeholder: the tool servers of an agent
export function McpConfigTab(_: RuntimeTabProps & SavedTabProps) {
  const { t } = useT('agents')
  return <PlaceholderScreen icon={Wrench} title={t(($) => $.tabs.mcp_config)} />
}

// placeholder: whether a provider's agent program takes tool servers from here
export const providerSupportsMcpConfig = (_provider: string): boolean => true
