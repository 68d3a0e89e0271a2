import type { IssueEnvironments } from '@quorvel/core/api/endpoints/environments.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { MessageCircle, Plus, Server } from 'lucide-react'
import { Fragment, useState } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { useReopenOnReveal } from '../../issue-wakeups/use-reopen-on-reveal.ts'
import { MenuNote } from './menu-note.tsx'

export type EnvironmentConfig = IssueEnvironments['configs'][number]
export type DeclaredEnvironment = EnvironmentConfig['environments'][number]
export type DeclaredState = 'available' | 'starting' | 'running'

interface EnvironmentStartMenuProps {
  configs: readonly EnvironmentConfig[]
  machineFor: (runtimeId: string) => { title: string; offline: boolean }
  /** Returns the name of a run, such as "run 2". */
  runLabel: (taskId: string | null) => string | undefined
  declaredState: (config: EnvironmentConfig, declared: DeclaredEnvironment) => DeclaredState
  onStart: (config: EnvironmentConfig, declared: DeclaredEnvironment) => void
  /** The agent that is asked to prepare an environment. Undefined if the issue has none. */
  agent: Agent | undefined
  agentChoices: readonly Agent[]
  /** Whether an agent is already preparing an environment. */
  preparing: boolean
  onAskAgent: (agent: Agent) => void
  defaultOpen?: boolean
  onOpenChange: (open: boolean) => void
}

/** Menu that starts a declared environment, or asks an agent to prepare one. */
export function EnvironmentStartMenu({ defaultOpen = false, onOpenChange, ...props }: EnvironmentStartMenuProps) {
  const { t } = useT('issues')
  const [open, setOpen] = useState(defaultOpen)
  useReopenOnReveal(defaultOpen, () => setOpen(true))
  const { configs, agent } = props
  const declaring = configs.filter(({ environments }) => environments.length > 0)
  return (
    <DropdownMenu
      open={open}
      onOpenChange={(next) => {
        setOpen(next)
        onOpenChange(next)
      }}
    >
      <DropdownMenuTrigger
        render={
          <IconButton size="icon-xs" label={t(($) => $.environments.start_menu.trigger)}>
            <Plus />
          </IconButton>
        }
      />
      <DropdownMenuContent align="end" className="w-72">
        {declaring.map((config, at) => (
          <Fragment key={config.runtime_id}>
            {at > 0 && <DropdownMenuSeparator />}
            <DeclarationGroup {...props} config={config} />
          </Fragment>
        ))}
        {declaring.length > 0 && (
          <MenuNote>
            {declaring.every(({ can_control }) => can_control)
              ? t(($) => $.environments.start_menu.note)
              : t(($) => $.environments.start_menu.no_permission)}
          </MenuNote>
        )}
        {configs.length === 0 && <MenuNote>{t(($) => $.environments.start_menu.nothing_to_start)}</MenuNote>}
        {(declaring.length > 0 || configs.length === 0) && <DropdownMenuSeparator />}
        <AskEntry {...props} />
        {declaring.length === 0 && (
          <MenuNote>
            {agent
              ? t(($) => $.environments.start_menu.ask_agent_hint, { name: agent.name })
              : t(($) => $.environments.start_menu.ask_any_agent_hint)}
          </MenuNote>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

type DeclarationGroupProps = Pick<
  EnvironmentStartMenuProps,
  'machineFor' | 'runLabel' | 'declaredState' | 'onStart'
> & {
  config: EnvironmentConfig
}

function DeclarationGroup({ config, machineFor, runLabel, declaredState, onStart }: DeclarationGroupProps) {
  const { t } = useT('issues')
  const { title, offline } = machineFor(config.runtime_id)
  const run = runLabel(config.task_id)
  return (
    <DropdownMenuGroup>
      <DropdownMenuLabel className="flex items-center gap-2">
        <span className="min-w-0 truncate">{run ? `${title} · ${run}` : title}</span>
        {offline && <Badge variant="secondary">{t(($) => $.environments.offline)}</Badge>}
      </DropdownMenuLabel>
      {config.environments.map((declared) => {
        const state = declaredState(config, declared)
        return (
          <DropdownMenuItem
            key={`${declared.repo}\0${declared.name}`}
            disabled={state !== 'available' || offline || !config.can_control}
            onClick={() => onStart(config, declared)}
          >
            <Server />
            <span className="flex-none">{declared.label || declared.name}</span>
            {state === 'available' ? (
              <span className="ml-auto truncate pl-2 font-mono text-caption text-muted-foreground">
                {declared.start}
              </span>
            ) : (
              <span className="ml-auto pl-2 text-caption text-muted-foreground">
                {t(($) => $.environments.state[state])}
              </span>
            )}
          </DropdownMenuItem>
        )
      })}
    </DropdownMenuGroup>
  )
}

function AskEntry({
  agent,
  agentChoices,
  preparing,
  onAskAgent,
}: Pick<EnvironmentStartMenuProps, 'agent' | 'agentChoices' | 'preparing' | 'onAskAgent'>) {
  const { t } = useT('issues')
  if (agent)
    return (
      <DropdownMenuItem disabled={preparing} onClick={() => onAskAgent(agent)}>
        <AgentMark id={agent.id} />
        <span className="truncate">{t(($) => $.environments.start_menu.ask_agent, { name: agent.name })}</span>
        <span className="ml-auto flex-none pl-2 text-caption text-muted-foreground">
          {preparing ? t(($) => $.environments.start_menu.preparing) : t(($) => $.environments.start_menu.new_run)}
        </span>
      </DropdownMenuItem>
    )
  return (
    <DropdownMenuSub>
      <DropdownMenuSubTrigger disabled={preparing || agentChoices.length === 0}>
        <MessageCircle />
        {t(($) => $.environments.start_menu.ask_any_agent)}
      </DropdownMenuSubTrigger>
      <DropdownMenuSubContent>
        {agentChoices.map((choice) => (
          <DropdownMenuItem key={choice.id} label={choice.name} onClick={() => onAskAgent(choice)}>
            <AgentMark id={choice.id} />
            {choice.name}
          </DropdownMenuItem>
        ))}
      </DropdownMenuSubContent>
    </DropdownMenuSub>
  )
}

/** Decorative, because the name follows as text. */
const AgentMark = ({ id }: { id: string }) => (
  <span aria-hidden className="flex flex-none">
    <ActorAvatar actorType="agent" actorId={id} size="xs" profileLink={false} />
  </span>
)
