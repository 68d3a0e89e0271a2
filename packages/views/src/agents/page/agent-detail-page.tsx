import { accessScopeOf } from '@quorvel/core/agents/agent-rows.ts'
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { canEditAgent, isAgentRuntimeBound } from '@quorvel/core/agents/permissions.ts'
import { isAdvancedSection } from '@quorvel/core/agents/settings-sections.ts'
import { useAgentPresenceDetail } from '@quorvel/core/agents/use-agent-presence.ts'
import { COMPOSIO_MCP_APPS_FLAG, useFeatureEnabled } from '@quorvel/core/config/feature-flags.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { QODER_PROVIDER } from '@quorvel/core/runtimes/machine-locator.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { memberListOptions, useCurrentMember, useIsGuest } from '@quorvel/core/workspace/members.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { useQuery } from '@tanstack/react-query'
import { Archive, Server } from 'lucide-react'
import { useMemo, useState } from 'react'
import { AgentChannelsSection } from '../../channels/agent-channels-section.tsx'
import { CapabilityBanner } from '../../layout/object-page/capability-banner.tsx'
import { MoreActionsMenu } from '../../layout/object-page/more-actions-menu.tsx'
import { ObjectIdentity } from '../../layout/object-page/object-identity.tsx'
import { ObjectPage, ObjectPageColumn } from '../../layout/object-page/object-page.tsx'
import { UnloadedObjectPage } from '../../layout/object-page/unloaded-object-page.tsx'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { useRegisterCommandBarContext } from '../../search/command-bar-context.ts'
import { AgentAppsSection } from '../apps/agent-apps-section.tsx'
import { AgentSkillsSection } from '../capabilities/agent-skills-section.tsx'
import { ArchiveAgentConfirmation, CancelRunsConfirmation } from '../components/agent-confirmations.tsx'
import { AgentMenuItems, type AgentQuestion } from '../components/agent-menu-items.tsx'
import { VisibilityBadge } from '../components/visibility-badge.tsx'
import { AgentAdvancedSettings } from '../settings/agent-advanced-settings.tsx'
import { useArchiveAgent, useUpdateAgentAction } from '../use-agent-actions.ts'
import { AgentMark } from './agent-mark.tsx'
import { AgentPropertiesPanel } from './agent-properties-panel.tsx'
import { AGENT_DETAIL_LAYOUT_ID, viewFromParams } from './agent-view.ts'
import { AgentWorkDialog } from './agent-work-dialog.tsx'
import { AgentInstructionsSection } from './instructions/agent-instructions-section.tsx'
import { AgentWorkSections } from './work/agent-work-sections.tsx'

const none: never[] = []

/** The page of an agent. It reads the agent from the workspace's cached list, which is updated by events. */
export function AgentDetailPage({ agentId }: { agentId: string }) {
  const { t } = useT('agents')
  const paths = useWorkspacePaths()
  const query = useQuery(agentListOptions(useWorkspaceId()))
  const agent = query.data?.find(({ id }) => id === agentId)
  useRegisterCommandBarContext(useMemo(() => (agent ? { kind: 'agent', agent } : null), [agent]))
  const page = { type: 'agent', segments: [{ href: paths.agents(), label: t(($) => $.page.title) }] }
  if (agent) return <LoadedPage key={agentId} agent={agent} page={page} />
  return (
    <UnloadedObjectPage
      {...page}
      layoutId={AGENT_DETAIL_LAYOUT_ID}
      listHref={paths.agents()}
      isPending={query.isPending}
      isMissing={query.data !== undefined}
      error={query.error}
      onRetry={() => void query.refetch()}
      texts={{
        notFound: t(($) => $.detail.not_found),
        notFoundDescription: t(($) => $.detail.not_found_description),
        backToList: t(($) => $.detail.back_to_list),
        loadFailed: t(($) => $.detail.load_failed),
        retry: t(($) => $.detail.try_again),
      }}
    />
  )
}

/** Reads and changes which dialog of the agent's page is open. The URL stores it, so that links can lead to it. */
function useAgentView() {
  const { pathname, searchParams, replace } = useNavigation()
  const view = viewFromParams(searchParams)
  return {
    section: isAdvancedSection(view) ? view : undefined,
    isWorkOpen: view === 'work',
    setView: (next: string | undefined) => {
      const params = new URLSearchParams(searchParams)
      params.delete('tab')
      if (next) params.set('view', next)
      else params.delete('view')
      replace(params.size > 0 ? `${pathname}?${params}` : pathname)
    },
  }
}

interface LoadedPageProps {
  agent: Agent
  page: { type: string; segments: { href: string; label: string }[] }
}

function LoadedPage({ agent, page }: LoadedPageProps) {
  const ws = useWorkspaceId()
  const { data: runtimes = none } = useQuery(runtimeListOptions(ws))
  const { data: members = none } = useQuery(memberListOptions(ws))
  const { userId: currentUserId, role, isLoading: isRoleLoading } = useCurrentMember(ws)
  const presenceDetail = useAgentPresenceDetail(ws, agent.id)
  const presence = presenceDetail === 'loading' ? undefined : presenceDetail
  const runtime = runtimes.find(({ id }) => id === agent.runtime_id)
  const owner = members.find(({ user_id }) => user_id === agent.owner_id)
  const { allowed: canEdit, reason } = canEditAgent(agent, { userId: currentUserId, role })
  const { section, isWorkOpen, setView } = useAgentView()
  const onUpdate = useUpdateAgentAction()
  const isAppsOn = useFeatureEnabled(COMPOSIO_MCP_APPS_FLAG, false)
  const hasApps = isAppsOn && runtime?.provider !== QODER_PROVIDER
  const archive = useArchiveAgent()
  const [question, setQuestion] = useState<AgentQuestion>()
  const closeQuestion = () => setQuestion(undefined)
  const lifecycle = {
    onArchive: () => setQuestion('archive'),
    onRestore: () => void archive(agent.id, false),
  }
  const shared = { agent, runtime, runtimes, members, currentUserId, canEdit, onUpdate }
  return (
    <ObjectPage
      {...page}
      layoutId={AGENT_DETAIL_LAYOUT_ID}
      leaf={agent.name}
      actions={
        <MoreActionsMenu>
          <AgentMenuItems
            {...{ agent, presence }}
            canManage={canEdit}
            onOpenSettings={() => setView('general')}
            onAsk={setQuestion}
          />
        </MoreActionsMenu>
      }
      panel={
        <AgentPropertiesPanel
          {...shared}
          presence={presence}
          owner={owner}
          onEditAccess={() => setView('access')}
          onOpenSettings={() => setView('general')}
        />
      }
    >
      <ObjectPageColumn>
        <div className="flex flex-col gap-4">
          <ObjectIdentity
            media={<AgentMark agent={agent} presence={presence} />}
            title={agent.name}
            description={agent.description}
            trailing={
              accessScopeOf(agent) !== 'specific-people' && <VisibilityBadge value={agent.visibility ?? 'workspace'} />
            }
          />
          <AgentNotices
            agent={agent}
            canEdit={canEdit}
            onRestore={lifecycle.onRestore}
            onChooseRuntime={() => setView('general')}
          />
          {!isRoleLoading && <CapabilityBanner reason={reason} resource="agent" ownerName={owner?.name} />}
        </div>
        <AgentWorkSections agent={agent} onViewAll={() => setView('work')} />
        <AgentInstructionsSection agent={agent} canEdit={canEdit} onUpdate={onUpdate} />
        <AgentSkillsSection agent={agent} canEdit={canEdit} onManage={() => setView('skills')} />
        {hasApps && <AgentAppsSection agent={agent} canEdit={canEdit} onManage={() => setView('composio_mcp')} />}
        <AgentChannelsSection agent={agent} />
      </ObjectPageColumn>
      <AgentAdvancedSettings
        {...shared}
        section={section}
        onSectionChange={setView}
        lifecycle={canEdit ? lifecycle : undefined}
      />
      <AgentWorkDialog agent={agent} open={isWorkOpen} onOpenChange={(open) => setView(open ? 'work' : undefined)} />
      {question === 'cancel' && (
        <CancelRunsConfirmation open agent={agent} presence={presence} onOpenChange={closeQuestion} />
      )}
      {question === 'archive' && <ArchiveAgentConfirmation open agent={agent} onOpenChange={closeQuestion} />}
    </ObjectPage>
  )
}

interface AgentNoticesProps {
  agent: Agent
  canEdit: boolean
  onRestore: () => void
  onChooseRuntime: () => void
}

/** Explains why the agent can't work, for example without a runtime, and offers a button that solves the problem. */
function AgentNotices({ agent, canEdit, onRestore, onChooseRuntime }: AgentNoticesProps) {
  const { t } = useT('agents')
  const isGuest = useIsGuest(useWorkspaceId())
  const buttonFor = (text: string, onClick: () => void) =>
    canEdit && (
      <Button variant="ghost" size="sm" onClick={onClick}>
        {text}
      </Button>
    )
  if (agent.archived_at)
    return (
      <Notice
        icon={<Archive />}
        action={buttonFor(
          t(($) => $.row_actions.restore),
          onRestore,
        )}
      >
        {t(($) => $.detail.archived_banner)}
      </Notice>
    )
  // Guests can't load runtimes, so for them every agent would seem to have none.
  if (isAgentRuntimeBound(agent) || isGuest) return null
  return (
    <Notice
      tone="warning"
      icon={<Server />}
      action={buttonFor(
        t(($) => $.detail.choose_runtime),
        onChooseRuntime,
      )}
    >
      {t(($) => $.detail.needs_runtime_banner)}
    </Notice>
  )
}
