/*
 * Draws the sidebar section that lists an issue's environments and the start commands still
 * without one. The component loads the environments and runs, and `listEnvironments` sorts them
 * into live, current and ended lists. `groupByMachine` then turns the last two into groups, which
 * `drawGroup` renders as rows. Rows, retries and the start menu all send their commands through
 * the single `control` of `useControlRunner`, so one pending state covers them.
 * `useEnvironmentRequests` adds the row for an agent that is preparing an environment, and
 * `useEnvironmentLabels` supplies the wording of who started what.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { IssueEnvironment, IssueEnvironments } from '@quorvel/core/api/endpoints/environments.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import {
  useControlIssueEnvironment,
  type EnvironmentControl,
} from '@quorvel/core/issues/environments/environment-commands.ts'
import { isDeclared } from '@quorvel/core/issues/environments/environment-rules.ts'
import { issueEnvironmentsOptions } from '@quorvel/core/issues/queries/issue-environments.ts'
import { issueTasksOptions } from '@quorvel/core/issues/queries/issue-side-records.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { useQuery } from '@tanstack/react-query'
import { ChevronRight, Laptop, WifiOff } from 'lucide-react'
import { useMemo, useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { IssueSidebarCollapsible } from '../sidebar/issue-sidebar-frame.tsx'
import { IssueSidebarSectionHeader } from '../sidebar/issue-sidebar-section-header.tsx'
import { useSidebarRevealMotion } from '../sidebar/sections/use-sidebar-reveal-motion.ts'
import { declaredState, listEnvironments, type EnvironmentItem } from './environment-lists.ts'
import { EnvironmentRow } from './environment-row.tsx'
import { EnvironmentStartMenu, type DeclaredEnvironment } from './environment-start-menu.tsx'
import type { ActorNameOf } from './environment-texts.ts'
import { groupByMachine, type MachineGroup } from './machine-groups.ts'
import { StartCommandRow } from './start-command-row.tsx'
import { PendingState, StatusRow } from './status-row.tsx'
import { useEnvironmentMachines } from './use-environment-machines.ts'
import { useEnvironmentRequests } from './use-environment-requests.ts'

/**
 * Kept at module level so that its identity is stable: `useEnvironmentLabels` memoizes on `runs`,
 * and a fresh array on each render would recompute the ordinals every time until the query has
 * data.
 */
const noRuns: readonly AgentTask[] = []
/**
 * Stands in until the query has data, with every list present, so that `listEnvironments` and the
 * start menu need no check for undefined.
 */
const nothing: IssueEnvironments = { environments: [], configs: [], pending_starts: [], failed_starts: [] }

interface IssueEnvironmentsSectionProps {
  issueId: string
  /**
   * The assignee matters only if the type is `'agent'`. With another type, or none, the agent to
   * ask is taken from the issue's earlier runs.
   */
  assigneeType?: string | null | undefined
  assigneeId?: string | null | undefined
  /** Shows the section although it is empty, with its start menu open. */
  reveal?: boolean
  onRevealEnd?: () => void
}

/** Sidebar section with the servers and applications that runs of the issue started, grouped by machine. */
export function IssueEnvironmentsSection({
  issueId,
  assigneeType,
  assigneeId,
  reveal = false,
  onRevealEnd,
}: IssueEnvironmentsSectionProps) {
  const { t } = useT('issues')
  const ws = useWorkspaceId()
  const [open, setOpen] = useState(true)
  const [showsEnded, setShowsEnded] = useState(false)
  // Ids of the failed start commands that the user has hidden. This is component state, so they
  // show again after the section remounts if the server still reports them.
  const [dismissed, setDismissed] = useState<ReadonlySet<string>>(new Set())
  const { data = nothing } = useQuery(issueEnvironmentsOptions(ws, issueId))
  const { data: runs = noRuns } = useQuery(issueTasksOptions(issueId))
  const machines = useEnvironmentMachines()
  const requests = useEnvironmentRequests({ issueId, runs, assigneeType, assigneeId })
  const { control, isStarting } = useControlRunner(issueId)
  const texts = useEnvironmentLabels(runs)

  const { live, current, ended } = listEnvironments(data, dismissed)
  // Counted from `live`, and shown in the header only while the section is collapsed, when the
  // rows themselves can't be seen.
  const runningCount = live.filter(({ state }) => state === 'running').length
  // The preparing row gives way as soon as a live environment carries the id of the requested run.
  // From then on the environment's own row tells the story, and showing both would list the same
  // work twice, although the run may still be active.
  const isRunShown = requests.run !== undefined && !live.some(({ task_id }) => task_id === requests.run?.id)
  // While the comment is being posted there is no run yet, so `isPosting` alone is enough to show
  // the row.
  const preparingAgent = isRunShown || requests.isPosting ? requests.preparingAgent : undefined

  // Pending work counts as content too. Without `isRunShown`, `isPosting` and `isStarting`, a
  // section with no environments would count as empty just after the user asked for the first one.
  const hasContent = current.length + ended.length > 0 || isRunShown || requests.isPosting || isStarting
  const motion = useSidebarRevealMotion({ reveal, hasContent, onRevealEnd })
  // This return has to stay below all hooks, because React needs the same hooks in the same order
  // on every render.
  if (!motion.shown) return null

  // Current and ended items are grouped separately, so a machine with both has a group in each
  // list. The groups are rendered as two separate arrays, so their equal keys don't clash.
  const group = (items: readonly EnvironmentItem[]) => groupByMachine(items, ({ runtimeId }) => runtimeId, machines)
  const [mainGroups, endedGroups] = [group(current), group(ended)]
  const allGroups = [...mainGroups, ...endedGroups]
  // Compares distinct keys, not groups: one current and one ended group of machine "m1" give a set
  // of size 1, so the headings are dropped and each environment row names the machine inline. An
  // offline first group keeps the headings, since the offline badge is shown there.
  const isSingleMachine = new Set(allGroups.map(({ key }) => key)).size === 1 && !allGroups[0]?.offline

  // Shared by the start menu and the retry of a failed row. `taskId` is the run to start in, and
  // only `repo` and `name` of the second argument are sent, so a whole command can be passed as
  // well.
  const start = (taskId: string, { repo, name }: Pick<DeclaredEnvironment, 'repo' | 'name'>) =>
    control({ action: 'start', body: { task_id: taskId, repo, name } })

  const drawGroup = ({ key, machine, offline, items }: MachineGroup<EnvironmentItem>) => (
    <div key={key}>
      {!isSingleMachine && (
        <MachineHeading title={machines.titleOf(machine)} isCurrent={machine?.isCurrent ?? false} offline={offline} />
      )}
      {items.map((item) => {
        // Asked for each item, because a group counts as offline only if all its items are. With
        // one runtime online and another offline on the same machine, the group is online, but
        // rows of the second runtime must still be treated as offline.
        const isItemOffline = machines.isOffline(item.runtimeId)
        // Items of the other kinds carry a `command` instead of an `env`. The check narrows the
        // type, so `item.env` can be read below it.
        if (item.kind !== 'environment')
          return (
            <StartCommandRow
              key={item.command.id}
              command={item.command}
              hasFailed={item.kind === 'failure'}
              configs={data.configs}
              actorName={texts.actorName}
              offline={isItemOffline}
              onStart={start}
              onDismiss={() => setDismissed(new Set(dismissed).add(item.command.id))}
            />
          )
        return (
          <EnvironmentRow
            key={item.env.id}
            issueId={issueId}
            env={item.env}
            pinned={item.pinned}
            actorName={texts.actorName}
            onControl={control}
            access={{
              machineTitle: machine?.title ?? null,
              offline: isItemOffline,
              localhostHint: machines.localhostHint(machine),
              appHint: machines.appHint(machine),
              originLabel: texts.originLabel(item.env),
              machineInline: isSingleMachine ? machines.titleOf(machine) : null,
            }}
          />
        )
      })}
    </div>
  )

  return (
    <section ref={motion.ref}>
      <IssueSidebarSectionHeader
        title={t(($) => $.environments.section_title)}
        open={open}
        onOpenChange={setOpen}
        count={current.filter(({ kind }) => kind === 'environment').length}
        status={!open && runningCount > 0 && <RunningCount count={runningCount} />}
        actions={
          <EnvironmentStartMenu
            configs={data.configs}
            machineFor={(runtimeId) => ({
              title: machines.titleOf(machines.machineOf(runtimeId)),
              offline: machines.isOffline(runtimeId),
            })}
            runLabel={texts.runLabel}
            declaredState={(config, declared) => declaredState(data, config, declared)}
            onStart={(config, declared) => start(config.task_id, declared)}
            agent={requests.agent}
            agentChoices={requests.agentChoices}
            preparing={requests.run !== undefined || requests.isPosting}
            onAskAgent={(agent) => void requests.ask(agent)}
            defaultOpen={reveal}
            onOpenChange={(isMenuOpen) => {
              // Closing the menu ends the reveal. Without the check of `reveal`, each ordinary use
              // of the menu would end a reveal that never began.
              if (!isMenuOpen && reveal) motion.end()
            }}
          />
        }
      />
      <IssueSidebarCollapsible open={open}>
        {preparingAgent && (
          <StatusRow
            className="mx-3"
            icon={<ActorAvatar actorType="agent" actorId={preparingAgent.id} size="xs" profileLink={false} />}
            title={t(($) => $.environments.preparing_title, { name: preparingAgent.name })}
            state={<PendingState label={t(($) => $.environments.state.preparing)} />}
            meta={t(($) => $.environments.preparing_hint)}
          />
        )}
        {mainGroups.map(drawGroup)}
        {ended.length > 0 && (
          <button
            type="button"
            aria-expanded={showsEnded}
            onClick={() => setShowsEnded(!showsEnded)}
            className="mx-3 flex h-7 items-center gap-1 rounded-sm px-2 text-caption text-muted-foreground hover:bg-surface-hover hover:text-foreground"
          >
            {t(($) => $.environments.ended_count, { count: ended.length })}
            <ChevronRight size={12} aria-hidden className={showsEnded ? 'rotate-90' : ''} />
          </button>
        )}
        {showsEnded && endedGroups.map(drawGroup)}
      </IssueSidebarCollapsible>
    </section>
  )
}

/** Sends commands, and shows a toast if the server can't be reached. */
function useControlRunner(issueId: string) {
  const { t } = useT('issues')
  const failureText = useFailureText()
  const { mutateAsync, isPending, variables } = useControlIssueEnvironment(issueId)
  // Catches the rejection here, so callers can fire a command and ignore the result. The action
  // selects the toast's title, so each action needs its own text under `action_failed`.
  const control = (command: EnvironmentControl) =>
    void mutateAsync(command).catch((error: unknown) =>
      toast.error(
        t(($) => $.environments.action_failed[command.action]),
        { description: failureText(error) },
      ),
    )
  // `variables` holds the command sent last. Checking its action keeps a pending command of
  // another kind, such as a restart, from counting as a start.
  return { control, isStarting: isPending && variables?.action === 'start' }
}

/** Texts for the origin of environments. */
function useEnvironmentLabels(runs: readonly AgentTask[]) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  // Numbers the runs from 1 in order of creation, whatever order the list has: runs created at
  // 10:00 and 9:00 get 2 and 1. `toSorted` copies, which leaves the array in the query cache
  // untouched.
  const runOrdinals = useMemo(() => {
    const oldestFirst = runs.toSorted((one, other) => Date.parse(one.created_at) - Date.parse(other.created_at))
    return new Map(oldestFirst.map(({ id }, at) => [id, at + 1]))
  }, [runs])
  const runLabel = (taskId: string | null) => {
    const count = runOrdinals.get(taskId ?? '')
    // Ordinals begin at 1, so this catches only runs that aren't in the list, for instance while
    // the runs are still loading.
    if (!count) return undefined
    return count === 1 ? t(($) => $.environments.run_first) : t(($) => $.environments.run_nth, { count })
  }
  const actorName: ActorNameOf = ({ actor_type, actor_id }) =>
    actor_id ? getActorName(actor_type, actor_id) : t(($) => $.environments.someone)
  // Goes from the most specific source to the least: an undeclared environment is labelled as
  // detected, then a recorded origin wins over the agent. Null means that nothing is known about
  // who started it.
  const originLabel = (env: IssueEnvironment): string | null => {
    if (!isDeclared(env)) return t(($) => $.environments.detected_label, { name: env.name })
    if (env.origin) {
      const name = actorName(env.origin)
      return env.origin.action === 'restart'
        ? t(($) => $.environments.restarted_by, { name })
        : t(($) => $.environments.started_by, { name })
    }
    if (!env.agent_id) return null
    const name = getActorName('agent', env.agent_id)
    const run = runLabel(env.task_id)
    // The run is named only if it has an ordinal. An environment of the second run gets the text
    // with agent and run, and one of an unlisted run gets the agent alone.
    return run
      ? t(($) => $.environments.started_by_agent_in_run, { name, run })
      : t(($) => $.environments.started_by, { name })
  }
  return { runLabel, actorName, originLabel }
}

/**
 * The dot is decoration and hidden from assistive technology, as the text already gives the state.
 */
function RunningCount({ count }: { count: number }): ReactNode {
  const { t } = useT('issues')
  return (
    <span className="flex items-center gap-1.5 text-caption text-muted-foreground">
      <span aria-hidden className="size-1.5 rounded-full bg-success" />
      {t(($) => $.environments.running_count, { count })}
    </span>
  )
}

interface MachineHeadingProps {
  title: string
  isCurrent: boolean
  offline: boolean
}

/**
 * The two badges are independent, so this computer can also be marked as offline.
 */
function MachineHeading({ title, isCurrent, offline }: MachineHeadingProps) {
  const { t } = useT('issues')
  return (
    <div className="flex h-7 items-center gap-2 px-5 text-caption text-muted-foreground">
      <Laptop size={14} aria-hidden className="flex-none" />
      <span className="min-w-0 truncate">{title}</span>
      {isCurrent && <Badge variant="secondary">{t(($) => $.environments.this_machine)}</Badge>}
      {offline && (
        <Badge variant="secondary">
          <WifiOff size={12} aria-hidden />
          {t(($) => $.environments.offline)}
        </Badge>
      )}
    </div>
  )
}
