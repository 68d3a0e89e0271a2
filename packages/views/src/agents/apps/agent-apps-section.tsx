import type { AppScope } from '@quorvel/core/api/endpoints/connected-apps.ts'
import { useAgentApps } from '@quorvel/core/connected-apps/use-agent-apps.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Plug, Plus, Settings2 } from 'lucide-react'
import { useState } from 'react'
import { useAccountDialogs } from '../../apps/accounts/account-dialogs.tsx'
import { AccountOwner } from '../../apps/accounts/account-parts.tsx'
import { AccountRow } from '../../apps/accounts/account-row.tsx'
import {
  ObjectSection,
  ObjectSectionAction,
  ObjectSectionCard,
  ObjectSectionEmpty,
} from '../../layout/object-page/object-section.tsx'
import { AddAgentAppDialog } from './add-agent-app-dialog.tsx'
import { agentAppsSectionId } from './agent-apps-section-id.ts'

interface AgentAppsSectionProps {
  agent: Agent
  canEdit: boolean
  /** Opens the connected apps in the agent's settings. */
  onManage: () => void
}

/** The section of an agent's page that lists its apps, with the account that each one uses. */
export function AgentAppsSection({ agent, canEdit, onManage }: AgentAppsSectionProps) {
  const { t } = useT('agents')
  const { rows, overview, isLoading, isError } = useAgentApps(agent.id)
  const { handlersFor, dialogs } = useAccountDialogs()
  const [isAdding, setAdding] = useState(false)
  const hasFailed = !isLoading && (isError || !overview)
  const isReady = !isLoading && !hasFailed
  return (
    <div id={agentAppsSectionId(agent.id)} tabIndex={-1} className="scroll-mt-6 rounded-card outline-offset-8">
      <ObjectSection
        title={t(($) => $.apps_section.title)}
        count={isReady ? rows.length : undefined}
        action={
          canEdit && (
            <>
              <ObjectSectionAction icon={Settings2} onClick={onManage}>
                {t(($) => $.sections.manage)}
              </ObjectSectionAction>
              <ObjectSectionAction icon={Plus} disabled={!isReady} onClick={() => setAdding(true)}>
                {t(($) => $.sections.add)}
              </ObjectSectionAction>
            </>
          )
        }
      >
        {isLoading ? (
          <p className="text-muted-foreground">{t(($) => $.tab_body.connected_apps.loading)}</p>
        ) : isError || !overview ? (
          <p role="alert" className="text-destructive">
            {t(($) => $.tab_body.connected_apps.load_failed)}
          </p>
        ) : rows.length === 0 ? (
          <ObjectSectionEmpty
            icon={Plug}
            description={t(($) => $.apps_section.empty)}
            action={
              canEdit && (
                <Button size="sm" variant="outline" onClick={() => setAdding(true)}>
                  {t(($) => $.sections.add)}
                </Button>
              )
            }
          />
        ) : (
          <ObjectSectionCard>
            {rows.map(({ app, name, logo }) => {
              const { toolkit_slug: slug } = app
              const scope = app.account_scope as AppScope
              return (
                <AccountRow
                  key={slug}
                  {...{ scope, slug, name, logo, overview }}
                  showLogo
                  title={name}
                  subtitle={
                    <AccountOwner
                      scope={scope}
                      label={
                        scope === 'team'
                          ? t(($) => $.apps_section.acts_as_team)
                          : t(($) => $.apps_section.acts_as_starter)
                      }
                    />
                  }
                  agentId={agent.id}
                  on={handlersFor({ slug, name, logo })}
                  className="border-surface-border"
                />
              )
            })}
          </ObjectSectionCard>
        )}
      </ObjectSection>
      {dialogs}
      {canEdit && <AddAgentAppDialog agent={agent} open={isAdding} onOpenChange={setAdding} />}
    </div>
  )
}
