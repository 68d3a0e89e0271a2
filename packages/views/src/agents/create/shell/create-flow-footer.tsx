import { isIncomplete } from '@quorvel/core/agents/conversation-starters.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentStarter } from '@quorvel/core/types/agent.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import type { ReactNode } from 'react'
import type { CreateStep } from './agent-create-shell.tsx'

interface CreateFlowFooterProps {
  stepIndex?: CreateStep | undefined
  /** Shown after the number of the step. */
  status?: ReactNode
  /** The buttons at the end of the footer. */
  children: ReactNode
}

/** The footer of each step. On narrow screens it has space for the button that opens the chat. */
export function CreateFlowFooter({ stepIndex, status, children }: CreateFlowFooterProps) {
  const { t } = useT('agents')
  return (
    <footer className="flex min-h-14 flex-none items-center gap-4 border-t border-border px-5 py-2.5 max-md:pr-20">
      <div className="flex min-w-0 flex-1 items-center gap-3 text-label font-normal text-muted-foreground">
        {stepIndex !== undefined && (
          <span className="flex-none tabular-nums">
            {t(($) => $.creation_studio.steps.progress, { current: stepIndex, total: 3 })}
          </span>
        )}
        {status}
      </div>
      <div className="flex flex-none items-center gap-2">{children}</div>
    </footer>
  )
}

interface CreateAgentFooterProps {
  stepIndex?: CreateStep | undefined
  canCreate: boolean
  creating: boolean
  /** True if the new agent will join a squad. */
  squad: boolean
  error: string | null
  starters: readonly AgentStarter[]
  onCreate: () => void
  onCancel?: () => void
  /** Called when the user discards the draft. If it is set, it replaces the cancel button. */
  onDiscard?: () => void
  discarding?: boolean
}

/** The footer of the step with the agent's settings. */
export function CreateAgentFooter({
  stepIndex,
  canCreate,
  creating,
  squad,
  error,
  starters,
  onCreate,
  onCancel,
  onDiscard,
  discarding = false,
}: CreateAgentFooterProps) {
  const { t } = useT('agents')
  return (
    <CreateFlowFooter
      stepIndex={stepIndex}
      status={
        error ? (
          <p role="alert" className="min-w-0 wrap-anywhere text-destructive">
            {error}
          </p>
        ) : (
          // The form shows the same message, but it may be scrolled out of view.
          starters.some(isIncomplete) && t(($) => $.conversation_starters.incomplete)
        )
      }
    >
      {onDiscard ? (
        <Button variant="ghost" disabled={creating || discarding} onClick={onDiscard}>
          {t(($) => $.creation_studio.drafts.discard)}
        </Button>
      ) : (
        onCancel && (
          <Button variant="ghost" onClick={onCancel}>
            {t(($) => $.creation_studio.runtime_step.cancel)}
          </Button>
        )
      )}
      <Button disabled={!canCreate && !creating} loading={creating} onClick={onCreate}>
        {creating
          ? t(($) => $.creation_studio.creating)
          : squad
            ? t(($) => $.creation_studio.create_and_add)
            : t(($) => $.creation_studio.create_agent)}
      </Button>
    </CreateFlowFooter>
  )
}
