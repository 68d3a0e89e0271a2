/*
 * Renders the first steps of a workspace without agents as an ordered list. It asks
 * `agentSetupSteps` for them with no agent and no assigned issue, so the runtime step is the only
 * one that can be done here. Without a runtime, that step is current and offers a link to connect
 * one. With a runtime, it is struck through and creating an agent becomes current.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Circle, CircleCheck } from 'lucide-react'
import { AppLink } from '../../navigation/app-link.tsx'
import { agentSetupSteps } from './agent-setup-steps.ts'

interface AgentSetupChecklistProps {
  hasRuntime: boolean
  runtimesHref: string
}

/** Lists the steps that are needed before the first agent can work. */
export function AgentSetupChecklist({ hasRuntime, runtimesHref }: AgentSetupChecklistProps) {
  // Each step's text is looked up by its ID, so a new step needs a translation under
  // `empty.setup`. The icons are hidden from screen readers and a struck-through text isn't
  // reliably announced, so a finished step also gets a hidden text that says it is done.
  const { t } = useT('agents')
  return (
    <ol
      aria-label={t(($) => $.empty.setup.label)}
      className="flex flex-col gap-1 rounded-card border border-surface-border bg-surface px-3 py-2"
    >
      {agentSetupSteps({ hasRuntime, hasAgent: false, hasAssignedIssue: false }).map(({ id, done, current }) => (
        <li key={id} className={cn('flex min-h-7 items-center gap-2 text-label', !current && 'font-normal')}>
          {done ? (
            <CircleCheck size={16} aria-hidden className="flex-none text-success" />
          ) : (
            <Circle size={16} aria-hidden className="flex-none text-faint-foreground" />
          )}
          <span className={cn(done && 'text-muted-foreground line-through')}>{t(($) => $.empty.setup[id])}</span>
          {done && <span className="sr-only">{t(($) => $.empty.setup.done)}</span>}
          {id === 'runtime' && !done && (
            <Button variant="ghost" size="sm" className="-mr-2 ml-auto" render={<AppLink href={runtimesHref} />}>
              {t(($) => $.empty.setup.connect_runtime)}
            </Button>
          )}
        </li>
      ))}
    </ol>
  )
}
