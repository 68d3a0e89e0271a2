/*
 * Renders one section of an app's page, in which each agent that isn't archived gets a row. The
 * agents come from their own query, while the app assignments and the viewer's rights come from
 * the `overview` prop. A row derives its account scope from that overview and keeps no copy of it,
 * so the switch and the account choice show what the overview says. Both controls save through the
 * same function, where a scope means "use the app with this account" and undefined means "off".
 */
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { canEditAgent } from '@quorvel/core/agents/permissions.ts'
import type { AppCatalogEntry, AppScope, AppsOverview } from '@quorvel/core/api/endpoints/connected-apps.ts'
import { appAccountStatus } from '@quorvel/core/connected-apps/accounts.ts'
import { agentAppsWith, scopeForNewApp } from '@quorvel/core/connected-apps/agent-apps.ts'
import { useUpdateAgentApps } from '@quorvel/core/connected-apps/mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '@quorvel/ui/components/select.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { ObjectSection, ObjectSectionCard, ObjectSectionEmpty } from '../../layout/object-page/object-section.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { AppStatusLabel } from '../accounts/account-parts.tsx'

interface AppAgentsCardProps {
  slug: string
  name: string
  /**
   * Undefined when the catalog has no data or doesn't list the slug. The rows still work then,
   * because the entry only supplies the recommended scope for switching the app on.
   */
  entry: AppCatalogEntry | undefined
  /** The accounts that are connected to apps, and which agent may use which app. */
  overview: AppsOverview
}

/** Lists all agents, each with a switch for the app and the choice of account. */
export function AppAgentsCard({ slug, name, entry, overview }: AppAgentsCardProps) {
  const { t } = useT('settings')
  const ws = useWorkspaceId()
  const { data } = useQuery(agentListOptions(ws))
  const { userId, role } = useCurrentMember(ws)
  // Stays undefined until the query has data, which the markup below treats differently from an
  // empty list: the first shows the loading text, the second the empty text. Sorting works on a
  // copy, so the array in the query cache keeps its order.
  const agents = useMemo(() => {
    // One collator serves the whole sort, so names are compared by the rules of the user's locale
    // instead of by character codes.
    const { compare } = new Intl.Collator()
    return data?.filter(({ archived_at }) => !archived_at).toSorted((one, other) => compare(one.name, other.name))
  }, [data])
  return (
    <ObjectSection title={t(($) => $.connected_apps.app_page.agents_title)} count={agents?.length}>
      <p className="mb-3 text-caption text-pretty text-muted-foreground">
        {t(($) => $.connected_apps.app_page.agents_description)}
      </p>
      {!agents ? (
        <p className="text-muted-foreground">{t(($) => $.connected_apps.loading)}</p>
      ) : agents.length === 0 ? (
        <ObjectSectionEmpty description={t(($) => $.connected_apps.app_page.agents_empty)} />
      ) : (
        <ObjectSectionCard>
          {agents.map((agent) => (
            <AgentAppRow
              key={agent.id}
              agent={agent}
              slug={slug}
              appName={name}
              entry={entry}
              overview={overview}
              canEdit={canEditAgent(agent, { userId, role }).allowed}
            />
          ))}
        </ObjectSectionCard>
      )}
    </ObjectSection>
  )
}

interface AgentAppRowProps {
  agent: Agent
  slug: string
  appName: string
  entry: AppCatalogEntry | undefined
  overview: AppsOverview
  /**
   * Covers only the right to edit the agent. The row adds the rule about the team account itself.
   */
  canEdit: boolean
}

function AgentAppRow({ agent, slug, appName, entry, overview, canEdit }: AgentAppRowProps) {
  const { t } = useT('settings')
  const report = useReportedChange()
  // Each row has its own mutation, so a pending save disables only that agent's controls.
  const update = useUpdateAgentApps(agent.id)
  const own = overview.agent_apps.filter(({ agent_id }) => agent_id === agent.id)
  // Undefined means that the agent doesn't use this app. The switch position, the account choice
  // and the readiness label all depend on this one value.
  const scope = own.find(({ toolkit_slug }) => toolkit_slug === slug)?.account_scope as AppScope | undefined
  // Without `can_manage`, an agent on the team account can be neither switched off nor moved to a
  // personal account. With the scope "personal" the same viewer keeps both controls, and only the
  // "team" option is disabled.
  const isLocked = scope === 'team' && !overview.can_manage
  // Blocking the controls during a save keeps a second change from starting before the first one
  // has finished.
  const isDisabled = !canEdit || update.isPending || isLocked
  // Only the team lock is explained in the tooltip. A row that is disabled for another reason gets
  // no hint.
  const lockReason = isLocked ? t(($) => $.connected_apps.app_page.team_admin_only) : undefined
  // Passes a function instead of a finished list, so the new list is built from the `apps` that
  // the mutation supplies and not from this render's `own`. Errors are left to `report`, which
  // gets the failure text.
  const save = (next: AppScope | undefined) =>
    void report(
      () => update.mutateAsync((apps) => agentAppsWith(apps, slug, next)),
      t(($) => $.connected_apps.app_page.save_failed),
    )
  // Both names go into the accessible labels, because otherwise the switches of all rows would
  // sound the same to a screen reader.
  const names = { agent: agent.name, app: appName }
  return (
    <TooltipHint label={lockReason}>
      <div className="@container border-surface-border">
        <div className="flex min-h-12 items-center gap-3 py-1.5 pr-3 pl-4">
          <ActorAvatar actorType="agent" actorId={agent.id} size="sm" />
          <span className="w-32 flex-none truncate font-medium @max-md:w-auto @max-md:flex-1">{agent.name}</span>
          {scope ? (
            <>
              <SourceSelect
                scope={scope}
                label={t(($) => $.connected_apps.app_page.source_label, names)}
                disabled={isDisabled}
                canUseTeam={overview.can_manage}
                onChange={save}
              />
              <div className="flex min-w-0 flex-1 justify-end @max-md:hidden">
                <Readiness scope={scope} slug={slug} overview={overview} />
              </div>
            </>
          ) : (
            <span className="min-w-0 flex-1 truncate text-label font-normal text-muted-foreground @max-md:hidden">
              {t(($) => $.connected_apps.app_page.not_using, { app: appName })}
            </span>
          )}
          <Switch
            checked={scope !== undefined}
            disabled={isDisabled}
            aria-label={t(($) => $.connected_apps.app_page.enable, names)}
            onCheckedChange={(on) => save(on ? scopeForNewApp(overview, slug, entry?.recommended_scope) : undefined)}
          />
        </div>
      </div>
    </TooltipHint>
  )
}

interface SourceSelectProps {
  scope: AppScope
  label: string
  disabled: boolean
  /**
   * Disables just the "team" option, whereas `disabled` blocks the whole control.
   */
  canUseTeam: boolean
  onChange: (scope: AppScope) => void
}

function SourceSelect({ scope, label, disabled, canUseTeam, onChange }: SourceSelectProps) {
  const { t } = useT('settings')
  // The same array feeds the select and its options, so both use the same labels. `as const` keeps
  // the values as literal types, which lets `onChange` receive an `AppScope` without a cast.
  const items = [
    { value: 'team' as const, label: t(($) => $.connected_apps.app_page.source_team) },
    { value: 'personal' as const, label: t(($) => $.connected_apps.app_page.source_personal) },
  ]
  // Null and the value already chosen are ignored, so picking "team" while the scope is "team"
  // saves nothing.
  return (
    <Select
      items={items}
      value={scope}
      disabled={disabled}
      onValueChange={(next) => next !== null && next !== scope && onChange(next)}
    >
      <SelectTrigger size="sm" aria-label={label} className="w-auto flex-none">
        <SelectValue />
      </SelectTrigger>
      <SelectContent>
        {items.map((item) => (
          <SelectItem key={item.value} value={item.value} disabled={item.value === 'team' && !canUseTeam}>
            {item.label}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  )
}

/** Shows whether a run that the viewer starts can currently use the app. */
function Readiness({ scope, slug, overview }: { scope: AppScope; slug: string; overview: AppsOverview }) {
  const { t } = useT('settings')
  const status = appAccountStatus(overview, scope, slug)
  // Every status other than "connected" counts as not ready. With the scope "team", for example,
  // such a status gives the `needs_team` text, while `AppStatusLabel` still receives the exact
  // status.
  const isReady = status === 'connected'
  const label =
    scope === 'team'
      ? isReady
        ? t(($) => $.connected_apps.app_page.ready_team)
        : t(($) => $.connected_apps.app_page.needs_team)
      : isReady
        ? t(($) => $.connected_apps.app_page.ready_yours)
        : t(($) => $.connected_apps.app_page.needs_yours)
  return <AppStatusLabel status={status} label={label} />
}
