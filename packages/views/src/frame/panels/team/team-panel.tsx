/*
 * Builds the Team panel from a header and three parts: agents at work, directories of agents and
 * people, and resources. Each part gets only the workspace id and runs its own queries. Where two
 * parts use the same query options, React Query shares the cached result between them. Lists
 * default to empty while they load, except where the difference matters for a label. Collapsed
 * sections live in the sidebar tree store and the scope of the agents page in its own store, so
 * both outlast the panel.
 */
import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
import { useAgentsViewStore, type AgentScope } from '@quorvel/core/agents/agents-view-store.ts'
import { agentTaskSnapshotOptions } from '@quorvel/core/agents/agent-lists.ts'
import { useNow } from '@quorvel/core/agents/use-now.ts'
import { useTeamAgentStatus } from '@quorvel/core/agents/use-team-agent-status.ts'
import { buildAppDirectory } from '@quorvel/core/connected-apps/app-directory.ts'
import { useComposioAvailable } from '@quorvel/core/connected-apps/availability.ts'
import { appsOverviewOptions } from '@quorvel/core/connected-apps/queries.ts'
import { useViewerAppsOverview } from '@quorvel/core/connected-apps/viewer-apps.ts'
import { useSidebarTreeStore } from '@quorvel/core/issues/stores/sidebar-tree-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isPathWithin } from '@quorvel/core/paths/is-path-within.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { QODER_PROVIDER } from '@quorvel/core/runtimes/machine-locator.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import { buildRuntimeMachines, runtimeMachineCounts } from '@quorvel/core/runtimes/runtime-machines.ts'
import { skillListOptions } from '@quorvel/core/skills/skill-data.ts'
import { squadListOptions } from '@quorvel/core/squads/squad-list.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { memberListOptions, useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { AvatarGroup } from '@quorvel/ui/components/avatar-group.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { useQuery } from '@tanstack/react-query'
import { BarChart3, BookOpen, Bot, CircleUserRound, Monitor, Plug, Plus, UserPlus, UsersRound } from 'lucide-react'
import { ActorMark } from '../../../actors/actor-mark.tsx'
import { canAssignAgent } from '../../../issues/pickers/can-assign-agent.ts'
import { PanelBody } from '../../../layout/list-column/panel-body.tsx'
import { PanelHeader } from '../../../layout/list-column/panel-header.tsx'
import { PanelCount, PanelLink, PanelList } from '../../../layout/list-column/panel-link.tsx'
import { PanelSection } from '../../../layout/list-column/panel-section.tsx'
import { useNavigation, useNavigationActions } from '../../../navigation/navigation-context.tsx'
import { AgentPanelLink } from './agent-panel-link.tsx'
import { AgentStatusSection } from './agent-status-section.tsx'
import { WorkingAgentRow, WorkingSquadRow } from './working-rows.tsx'
import { findWorkingUnits } from './working-units.ts'

/**
 * Limits only the avatars. The label beside them still counts all members.
 */
const MEMBER_AVATAR_LIMIT = 3

/**
 * The Team panel. Lists agents that need attention and agents that are working, and links to the pages of people,
 * agents and resources.
 */
export function TeamPanel() {
  const wsId = useWorkspaceId()
  return (
    <>
      <TeamHeader wsId={wsId} />
      <PanelBody>
        {/* The key resets the expanded lists when the workspace changes. */}
        <AtWork key={wsId} wsId={wsId} />
        <Directories wsId={wsId} />
        <Resources wsId={wsId} />
      </PanelBody>
    </>
  )
}

function TeamHeader({ wsId }: { wsId: string }) {
  const { t } = useT('layout')
  const paths = useWorkspacePaths()
  const { push } = useNavigationActions()
  const { role } = useCurrentMember(wsId)
  // Only admins get the invite button, which opens the members tab of the settings with `invite=1`
  // in the query. The button for a new agent has no such condition.
  return (
    <PanelHeader title={t(($) => $.spaces.team)}>
      {isAdminRole(role) && (
        <IconButton
          label={t(($) => $.panels.team.invite_member)}
          tooltipSide="bottom"
          onClick={() => push(`${paths.settings()}?tab=members&invite=1`)}
        >
          <UserPlus />
        </IconButton>
      )}
      <IconButton label={t(($) => $.panels.team.new_agent)} tooltipSide="bottom" onClick={() => push(paths.newAgent())}>
        <Plus />
      </IconButton>
    </PanelHeader>
  )
}

/** Returns a function that tells whether the current page is the given one or a page below it. */
function useIsUnder(): (page: string) => boolean {
  const { pathname } = useNavigation()
  // Compares with the path of this render, so the returned function shouldn't be kept for later
  // renders.
  return (page) => isPathWithin(pathname, page)
}

function AtWork({ wsId }: { wsId: string }) {
  const { t } = useT('layout')
  const paths = useWorkspacePaths()
  const isUnder = useIsUnder()
  const { userId, role } = useCurrentMember(wsId)
  // `stuck` and `working` feed separate sections, and `byAgent` holds the presence details by
  // agent id.
  const { agents, stuck, working, byAgent } = useTeamAgentStatus(wsId)
  const { data: snapshot = [] } = useQuery(agentTaskSnapshotOptions(wsId))
  const { data: squads = [] } = useQuery(squadListOptions(wsId))
  const tree = useSidebarTreeStore()
  // Divides the current work into squads with their tasks and agents with a task each. This
  // decides below which form the section takes.
  const units = findWorkingUnits(snapshot, squads, working)
  // Lets squad rows look up the names of agents by id without searching the list for each task.
  const agentNameById = new Map(agents.map(({ id, name }) => [id, name]))

  // Collects the props that stuck and working rows have in common. An agent can be managed by
  // admins and by its owner, while chatting follows the same rule as assigning issues to the
  // agent.
  const rowOf = (agent: Agent) => ({
    agent,
    detail: byAgent.get(agent.id),
    active: isUnder(paths.agentDetail(agent.id)),
    canManage: isAdminRole(role) || agent.owner_id === userId,
    canChat: canAssignAgent(agent, userId, role),
  })
  const renderWorking = ({ agent, task }: (typeof units.agents)[number]) => (
    <WorkingAgentRow key={agent.id} wsId={wsId} task={task} {...rowOf(agent)} />
  )
  // Shared by both forms of the working section, so that its label and collapsed state remain the
  // same when the first squad starts or the last one stops.
  const workingSection = {
    label: t(($) => $.panels.team.working_now),
    collapsed: tree.workingCollapsed,
    onCollapsedChange: tree.setWorkingCollapsed,
  }
  // At most one of the two working sections is rendered, and none if nobody works. Agents alone
  // get the section with a preview limit. As soon as a squad works, all rows are listed without a
  // limit, squads first. The count is that of rows, so 2 squads and 3 single agents give 5,
  // however many tasks the squads have.
  return (
    <>
      {stuck.length > 0 && (
        <AgentStatusSection
          label={t(($) => $.panels.team.needs_attention)}
          agents={stuck.map((agent) => ({ agent }))}
          collapsed={tree.needsAttentionCollapsed}
          onCollapsedChange={tree.setNeedsAttentionCollapsed}
          countClassName="text-warning"
          renderAgent={({ agent }) => (
            <AgentPanelLink
              key={agent.id}
              {...rowOf(agent)}
              description={
                <span className="text-warning">
                  {t(($) => $.panels.team.stuck, { count: byAgent.get(agent.id)?.queuedCount ?? 0 })}
                </span>
              }
            />
          )}
        />
      )}
      {units.squads.length === 0 && units.agents.length > 0 && (
        <AgentStatusSection {...workingSection} agents={units.agents} renderAgent={renderWorking} />
      )}
      {units.squads.length > 0 && (
        <PanelSection {...workingSection} action={<PanelCount value={units.squads.length + units.agents.length} />}>
          <PanelList>
            {units.squads.map(({ squad, tasks }) => (
              <WorkingSquadRow
                key={squad.id}
                {...{ wsId, squad, tasks, agentNameById }}
                active={isUnder(paths.squadDetail(squad.id))}
              />
            ))}
            {units.agents.map(renderWorking)}
          </PanelList>
        </PanelSection>
      )}
    </>
  )
}

function Directories({ wsId }: { wsId: string }) {
  const { t } = useT('layout')
  const { t: ofSettings } = useT('settings')
  const paths = useWorkspacePaths()
  const { pathname } = useNavigation()
  const isUnder = useIsUnder()
  const { userId } = useCurrentMember(wsId)
  const { agents } = useTeamAgentStatus(wsId)
  const { data: squads = [] } = useQuery(squadListOptions(wsId))
  // Has no default, unlike `squads`, so that the label can tell loading from an empty list. Until
  // the members arrive, it shows the plain tab name instead of a count of 0.
  const { data: members } = useQuery(memberListOptions(wsId))
  // Both agent links lead to the same address and differ only in this scope, so the path alone
  // can't tell which one is active.
  const shownScope = useAgentsViewStore(({ scope }) => scope)
  const agentsPage = paths.agents()
  // `satisfies` checks each scope against `AgentScope` but keeps the entries' own types, so
  // `setScope` accepts the value below. Without a user id, the second count is 0.
  const scopes = [
    { scope: 'all', label: t(($) => $.panels.team.all_agents), icon: <Bot />, count: agents.length },
    {
      scope: 'mine',
      label: t(($) => $.panels.team.my_agents),
      icon: <CircleUserRound />,
      count: userId ? agents.filter(({ owner_id }) => owner_id === userId).length : 0,
    },
  ] satisfies { scope: AgentScope; [more: string]: unknown }[]
  // The agent links compare the exact path, so neither is active on the page of a single agent.
  // Clicking one sets the scope in the store, as the address doesn't carry it. The link to members
  // opens a settings tab but is active on the pages of members. Their common address comes from
  // `memberDetail` with an empty id, minus the final slash: `/w/members/` becomes `/w/members`.
  // Archived squads aren't counted.
  return (
    <>
      <PanelSection label={t(($) => $.nav.agents)}>
        <PanelList>
          {scopes.map(({ scope, label, icon, count }) => (
            <PanelLink
              key={scope}
              href={agentsPage}
              label={label}
              active={pathname === agentsPage && shownScope === scope}
              icon={icon}
              trailing={<PanelCount value={count} />}
              onNavigate={() => useAgentsViewStore.getState().setScope(scope)}
            />
          ))}
        </PanelList>
      </PanelSection>
      <PanelSection label={t(($) => $.panels.team.squads_and_members)}>
        <PanelList>
          <PanelLink
            href={paths.squads()}
            label={t(($) => $.nav.squads)}
            active={isUnder(paths.squads())}
            icon={<UsersRound />}
            trailing={<PanelCount value={squads.filter(({ archived_at }) => !archived_at).length} />}
          />
          <PanelLink
            href={`${paths.settings()}?tab=members`}
            label={
              members
                ? t(($) => $.panels.team.members, { count: members.length })
                : ofSettings(($) => $.page.tabs.members)
            }
            active={isUnder(paths.memberDetail('').replace(/\/$/, ''))}
            icon={
              <AvatarGroup className="flex-none [--avatar-ring:var(--sidebar)]">
                {members?.slice(0, MEMBER_AVATAR_LIMIT).map(({ user_id }) => (
                  <ActorMark key={user_id} actorType="member" actorId={user_id} size="xs" />
                ))}
              </AvatarGroup>
            }
          />
        </PanelList>
      </PanelSection>
    </>
  )
}

function Resources({ wsId }: { wsId: string }) {
  const { t } = useT('layout')
  const paths = useWorkspacePaths()
  const isUnder = useIsUnder()
  const { data: skills = [] } = useQuery(skillListOptions(wsId))
  // `AppsPanelLink` is a component of its own, so its queries don't run through this panel when
  // apps are unavailable.
  const hasApps = useComposioAvailable()
  const { total, online } = useMachineCounts(wsId)
  // The status of the runtimes is left out if there are no machines. Otherwise one online machine
  // is enough for the success colour: 1 of 3 is shown as a success, 0 of 3 as a warning.
  return (
    <PanelSection label={t(($) => $.panels.team.resources)}>
      <PanelList>
        <PanelLink
          href={paths.skills()}
          label={t(($) => $.nav.skills)}
          active={isUnder(paths.skills())}
          icon={<BookOpen />}
          trailing={<PanelCount value={skills.length} />}
        />
        {hasApps && <AppsPanelLink wsId={wsId} />}
        <PanelLink
          href={paths.runtimes()}
          label={t(($) => $.nav.runtimes)}
          active={isUnder(paths.runtimes())}
          icon={<Monitor />}
          trailing={
            total > 0 && (
              <span className={`text-caption font-normal ${online > 0 ? 'text-success' : 'text-warning'}`}>
                {t(($) => $.panels.team.runtimes_online, { count: online })}
              </span>
            )
          }
        />
        <PanelLink
          href={paths.usage()}
          label={t(($) => $.nav.usage)}
          active={isUnder(paths.usage())}
          icon={<BarChart3 />}
        />
      </PanelList>
    </PanelSection>
  )
}

/** Counts the workspace's machines, without those that only represent a hosted service. */
function useMachineCounts(wsId: string) {
  const { data: runtimes = [] } = useQuery(runtimeListOptions(wsId))
  const now = useNow()
  const machines = buildRuntimeMachines(runtimes, { now })
  // A machine counts if at least one of its runtimes has another provider than `QODER_PROVIDER`.
  // One that has both kinds stays, and one without runtimes drops out, because `some` is false for
  // an empty list.
  return runtimeMachineCounts(
    machines.filter((machine) => machine.runtimes.some(({ provider }) => provider !== QODER_PROVIDER)),
  )
}

/** The link to the apps, with the number of those that need a new connection or a decision. */
function AppsPanelLink({ wsId }: { wsId: string }) {
  const { t } = useT('layout')
  const page = useWorkspacePaths().apps()
  const isUnder = useIsUnder()
  const { userId } = useCurrentMember(wsId)
  const { data } = useQuery(appsOverviewOptions(wsId))
  const overview = useViewerAppsOverview(wsId, data)
  // Only `attention` is read from the directory, so the catalog is passed empty instead of being
  // loaded. Until there is an overview, the count is 0.
  const attention = overview ? buildAppDirectory({ overview, catalog: [], viewerId: userId }).attention : []
  return (
    <PanelLink
      href={page}
      label={t(($) => $.nav.apps)}
      active={isUnder(page)}
      icon={<Plug />}
      trailing={<PanelCount value={attention.length} />}
    />
  )
}
