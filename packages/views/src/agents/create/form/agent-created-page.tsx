/*
 * Confirms that an agent was created and offers next steps: assigning it an issue, mentioning it,
 * or opening a squad. The agent id comes from the caller and the squad id from the URL, and
 * everything else is read through separate queries. Each part of the page appears when its own
 * data arrives, so a slow or failed query for the runtime, the squad or the number of agents
 * leaves out only its own part. The links work from the start, while assigning waits for the
 * agent.
 */
import { agentDetailOptions, agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { clamp } from '@quorvel/core/lib/clamp.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { runtimeDisplayLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import { squadListOptions } from '@quorvel/core/squads/squad-list.ts'
import { squadDetailOptions } from '@quorvel/core/squads/squad-queries.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { QuorvelStarRow } from '@quorvel/ui/components/quorvel-stars.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { useQuery } from '@tanstack/react-query'
import { ArrowRight, AtSign, Check, ListPlus, Users, type LucideIcon } from 'lucide-react'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import { useModalStore } from '../../../modals/modal-store.ts'
import { AppLink } from '../../../navigation/app-link.tsx'
import { useNavigation } from '../../../navigation/navigation-context.tsx'
import { AgentCreateShell } from '../shell/agent-create-shell.tsx'
import { CreateFlowFooter } from '../shell/create-flow-footer.tsx'

/**
 * Returns the squad for which the agent was created, and whether the agent has joined it. Joining can fail, so the list
 * of the squad's members is checked.
 */
function useJoinedSquad(squadId: string, agentId: string) {
  const ws = useWorkspaceId()
  const { data: squad } = useQuery({
    ...squadListOptions(ws),
    enabled: squadId !== '',
    // Gives undefined if no squad has this id. The page then shows no badge, and its squad action
    // opens the list of squads.
    select: (squads) => squads.find(({ id }) => id === squadId),
  })
  // The default covers the time before the details have loaded, a failed request and a squad
  // without a member list. In all these cases the page doesn't claim that the agent has joined.
  const { data: hasJoined = false } = useQuery({
    ...squadDetailOptions(ws, squadId),
    select: ({ members }) => members?.some(({ member_id }) => member_id === agentId),
  })
  return { squad, hasJoined }
}

/** The last step of creating an agent. It links to what the user can do next. */
export function AgentCreatedPage({ agentId }: { agentId: string }) {
  const { t } = useT('agents')
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const { replace, searchParams } = useNavigation()
  // Pending covers only the wait for a first result. If the request fails, the agent stays
  // undefined although nothing is pending, which is why the title has a fallback for the name and
  // the avatar checks the agent itself.
  const { data: agent, isPending } = useQuery(agentDetailOptions(ws, agentId))
  const { data: runtime } = useQuery({
    ...runtimeListOptions(ws),
    // Depends on the agent, which may arrive after the runtimes. As the function is created anew
    // on each render, the query applies it again once the agent is known, without another request.
    select: (runtimes) => runtimes.find(({ id }) => id === agent?.runtime_id),
  })
  const { data: agentCount } = useQuery({
    ...agentListOptions(ws),
    // Archived agents don't count. The result only sets the number of stars in the banner.
    select: (agents) => agents.filter(({ archived_at }) => !archived_at).length,
  })
  // The parameter is the one that createPathWithParams adds. An agent that was created without a
  // squad has none, so there is no badge.
  const { squad, hasJoined } = useJoinedSquad(searchParams.get('squad') ?? '', agentId)
  // Reads the store at the time of the click instead of subscribing to it, so the page doesn't
  // render again when a modal opens or closes. The new issue starts with this agent as its
  // assignee.
  const assign = () => useModalStore.getState().open('create-issue', { assignee_type: 'agent', assignee_id: agentId })
  // The number of stars is kept between 3 and 11: 1 agent gives 3 stars, 7 give 7, and 40 give 11.
  // The count is compared with undefined because a plain truth check would also hide the row for
  // 0. The badge needs both the squad and the confirmed membership, whereas the link to the squad
  // needs only the squad, so it is still offered if joining failed. The shell and the footer are
  // given the same step index and must stay in agreement.
  return (
    <AgentCreateShell
      title={t(($) => $.creation_studio.title)}
      step={t(($) => $.creation_studio.steps.done)}
      stepIndex={3}
      onClose={() => replace(paths.agentDetail(agentId))}
    >
      <div data-tab-scroll-root="" className="min-h-0 flex-1 overflow-y-auto">
        <div className="mx-auto flex max-w-md flex-col items-center px-5 py-8 text-center">
          <div
            aria-hidden
            className="grid h-32 w-full place-items-center rounded-xl bg-primary px-8 text-primary-foreground"
          >
            {agent && agentCount !== undefined && (
              <QuorvelStarRow
                count={clamp(agentCount, 3, 11)}
                join
                delay={0.2}
                className="h-6 max-w-full text-primary-foreground/25"
                lastClassName="text-primary-foreground"
              />
            )}
          </div>
          <div className="relative -mt-8 rounded-avatar-agent ring-4 ring-page-canvas">
            {agent ? (
              <>
                <ActorAvatar
                  actorType="agent"
                  actorId={agent.id}
                  name={agent.name}
                  avatarUrl={agent.avatar_url}
                  size="2xl"
                  profileLink={false}
                />
                <span className="absolute -right-1.5 -bottom-1.5 grid size-6 place-items-center rounded-full bg-success text-page-canvas ring-2 ring-page-canvas">
                  <Check size={14} aria-hidden />
                </span>
              </>
            ) : (
              <Skeleton className="size-14 rounded-avatar-agent" />
            )}
          </div>
          <h2 className="mt-5 text-title-lg wrap-anywhere">
            {isPending
              ? t(($) => $.creation_studio.done.loading)
              : t(($) => $.creation_studio.done.title, { name: agent?.name ?? '' })}
          </h2>
          {runtime && (
            <p className="mt-1 text-muted-foreground">
              {t(($) => $.creation_studio.done.runs_on, { runtime: runtimeDisplayLabel(runtime) })}
            </p>
          )}
          {squad && hasJoined && (
            <Badge variant="success" className="mt-3">
              {t(($) => $.creation_studio.done.joined_squad, { squad: squad.name })}
            </Badge>
          )}
          <section className="mt-8 flex w-full flex-col gap-2 text-left">
            <h3 className="text-caption font-medium text-muted-foreground">{t(($) => $.creation_studio.done.next)}</h3>
            <DoneAction
              primary
              icon={ListPlus}
              title={t(($) => $.creation_studio.done.assign_title)}
              disabled={!agent}
              onClick={assign}
            />
            <DoneAction icon={AtSign} title={t(($) => $.creation_studio.done.mention_title)} href={paths.issues()} />
            <DoneAction
              icon={Users}
              title={
                squad
                  ? t(($) => $.creation_studio.done.open_squad_title, { squad: squad.name })
                  : t(($) => $.creation_studio.done.squad_title)
              }
              href={squad ? paths.squadDetail(squad.id) : paths.squads()}
            />
          </section>
        </div>
      </div>
      <CreateFlowFooter stepIndex={3}>
        <Button variant="ghost" render={<AppLink href={paths.agents()} />}>
          {t(($) => $.creation_studio.done.back_to_list)}
        </Button>
        <Button render={<AppLink href={paths.agentDetail(agentId)} />}>
          {t(($) => $.creation_studio.done.open_agent)}
        </Button>
      </CreateFlowFooter>
    </AgentCreateShell>
  )
}

interface DoneActionProps {
  icon: LucideIcon
  /**
   * Also the accessible name of the action, since both icons are hidden from screen readers.
   */
  title: string
  /** Highlights the action as the most likely next step. */
  primary?: boolean
  /**
   * Used while the data that the action needs is missing, as with assigning before the agent has
   * loaded.
   */
  disabled?: boolean
  /** The target of a link. A disabled action is rendered as a button, because links can't be disabled. */
  href?: string
  /**
   * Runs only for an action without href, because the link isn't given this handler.
   */
  onClick?: () => void
}

/**
 * The icon is renamed with a capital letter because JSX treats a lowercase tag as an HTML element
 * rather than a component.
 */
function DoneAction({ icon: Icon, title, primary = false, disabled = false, href, onClick }: DoneActionProps) {
  const className = cn(
    'flex min-h-14 w-full items-center gap-3 rounded-card border bg-surface px-3.5 py-2 text-left hover:bg-surface-hover',
    'disabled:pointer-events-none disabled:opacity-50',
    primary ? 'border-foreground/40' : 'border-surface-border',
  )
  // Built once and placed in either element, so that buttons and links look the same. It must not
  // contain anything interactive, as it ends up inside a button or a link.
  const content = (
    <>
      <span
        className={cn(
          'grid size-8 flex-none place-items-center rounded-sm',
          primary ? 'bg-primary text-primary-foreground' : 'bg-muted text-muted-foreground',
        )}
      >
        <Icon size={16} aria-hidden />
      </span>
      <span className="min-w-0 flex-1 font-medium">{title}</span>
      <ArrowRight size={16} aria-hidden className="flex-none text-muted-foreground" />
    </>
  )
  // Whether href is given decides the element. On this page only assigning an issue has none,
  // because it opens a modal instead of navigating. The explicit button type prevents a submit if
  // the action is ever placed in a form.
  return href === undefined ? (
    <button type="button" disabled={disabled} onClick={onClick} className={className}>
      {content}
    </button>
  ) : (
    <AppLink href={href} className={className}>
      {content}
    </AppLink>
  )
}
