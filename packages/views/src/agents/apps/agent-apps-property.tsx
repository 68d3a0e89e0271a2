import type { AppScope } from '@quorvel/core/api/endpoints/connected-apps.ts'
import { needsViewerAccount } from '@quorvel/core/connected-apps/agent-apps.ts'
import { useAgentApps } from '@quorvel/core/connected-apps/use-agent-apps.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { Plug, TriangleAlert } from 'lucide-react'
import { ObjectProperty } from '../../layout/object-page/object-panel.tsx'
import { CHIP_CLASS } from '../settings/choosers/chip-class.ts'
import { agentAppsSectionId } from './agent-apps-section-id.ts'

/**
 * Shows how many apps an agent can use. If some of them need an account of the viewer, it shows their number instead.
 */
export function AgentAppsProperty({ agent }: { agent: Agent }) {
  const { t } = useT('agents')
  const { rows, overview, isLoading, isError } = useAgentApps(agent.id)
  const missing = rows.filter(({ app, status }) => needsViewerAccount(app.account_scope as AppScope, status)).length
  const isKnown = !isLoading && !isError && overview !== undefined
  const value = !isKnown
    ? '—'
    : missing > 0
      ? t(($) => $.panel.apps_needs_account, { count: missing })
      : rows.length > 0
        ? t(($) => $.panel.apps_count, { count: rows.length })
        : t(($) => $.panel.apps_none)
  const isWaiting = isKnown && missing > 0
  const Icon = isWaiting ? TriangleAlert : Plug
  const showSection = () => {
    const section = document.getElementById(agentAppsSectionId(agent.id))
    section?.scrollIntoView({ behavior: 'smooth', block: 'start' })
    section?.focus({ preventScroll: true })
  }
  return (
    <ObjectProperty label={t(($) => $.panel.apps)}>
      <button
        type="button"
        aria-label={t(($) => $.panel.apps_aria, { value })}
        className={cn(CHIP_CLASS, isWaiting && 'text-warning')}
        onClick={showSection}
      >
        <Icon size={14} aria-hidden className={cn('flex-none', !isWaiting && 'text-muted-foreground')} />
        <span className="truncate">{value}</span>
      </button>
    </ObjectProperty>
  )
}
