import type { AgentAccessScope } from '@quorvel/core/agents/access-scope.ts'
import { Globe, Lock, Users, type LucideIcon } from 'lucide-react'

/** Icons for the groups of people who can give an agent work. */
export const ACCESS_ICONS: Record<AgentAccessScope, LucideIcon> = {
  workspace: Globe,
  'specific-people': Users,
  'owner-only': Lock,
}
