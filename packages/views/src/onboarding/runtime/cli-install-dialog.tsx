/*
 * Renders the dialog in which a browser user connects a machine from its terminal. It keeps no
 * state of its own: the caller owns the list of runtimes, the choice and the open flag, and hears
 * of changes through the callbacks. While `hasRuntimes` is false the dialog shows a waiting
 * status; once it is true, the machine count and the list to choose from take that place, and the
 * caller decides through `canConnect` when the user may go on.
 */
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { countRuntimeMachines } from '@quorvel/core/runtimes/runtime-machines.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { ArrowRight } from 'lucide-react'
import type { ReactNode } from 'react'
import { CliWaitingStatus } from './cli-waiting-status.tsx'
import { OrsaRuntimeChoice, type OrsaChoice } from '../../runtimes/components/orsa-runtime-choice.tsx'

interface CliInstallDialogProps {
  workspaceSlug: string
  open: boolean
  /**
   * Can also be called while `connecting` is true, since Cancel stays enabled then.
   */
  onClose: () => void
  /**
   * The button is disabled without `canConnect` and during `connecting`, so a second click can't
   * start a second setup.
   */
  onConnect: () => void
  runtimes: readonly AgentRuntime[]
  choice: OrsaChoice
  onChoiceChange: (choice: OrsaChoice) => void
  /**
   * Decides alone between waiting and choosing, so it has to agree with `runtimes`.
   */
  hasRuntimes: boolean
  canConnect: boolean
  selectedName: string | undefined
  connecting: boolean
  cliInstructions: ReactNode
}

/** Shows how to install the command-line tool, waits for a daemon to register, and lets the user pick one of its runtimes. */
export function CliInstallDialog({
  workspaceSlug,
  open,
  onClose,
  onConnect,
  runtimes,
  choice,
  onChoiceChange,
  hasRuntimes,
  canConnect,
  selectedName,
  connecting,
  cliInstructions,
}: CliInstallDialogProps) {
  const { t } = useT('onboarding')
  const currentUserId = useAuthStore(({ user }) => user?.id ?? null)
  // Gives no hint while waiting, the chosen name when the user can go on, and otherwise a request
  // to pick a runtime. `canConnect` without a `selectedName` also falls back to that request.
  const hint = () => {
    if (!hasRuntimes) return undefined
    return canConnect && selectedName
      ? t(($) => $.step_runtime.hint_selected, { name: selectedName })
      : t(($) => $.step_platform.cli_dialog_pick_hint)
  }
  // The dialog reports opening and closing through one callback. Only closing is passed on,
  // because opening is up to the caller's `open`.
  return (
    <Dialog open={open} onOpenChange={(next) => !next && onClose()}>
      <DialogContent className="max-h-[85vh] sm:max-w-[560px]">
        <DialogHeader>
          <DialogTitle>{t(($) => $.step_platform.cli_dialog_title)}</DialogTitle>
        </DialogHeader>
        <div className="flex min-h-0 flex-col gap-4 overflow-y-auto">
          {cliInstructions}
          {hasRuntimes ? (
            <>
              <p className="flex items-center gap-2 text-label">
                <span aria-hidden className="size-2 rounded-full bg-success" />
                {t(($) => $.step_platform.runtimes_connected, { count: countRuntimeMachines(runtimes) })}
              </p>
              <OrsaRuntimeChoice
                layout="list"
                workspaceSlug={workspaceSlug}
                runtimes={runtimes}
                currentUserId={currentUserId}
                value={choice}
                onChange={onChoiceChange}
                disabled={connecting}
              />
            </>
          ) : (
            <CliWaitingStatus dialogOpen={open} />
          )}
        </div>
        <DialogFooter>
          <span className="mr-auto min-w-0 self-center truncate text-caption text-muted-foreground">{hint()}</span>
          <Button variant="ghost" onClick={onClose}>
            {t(($) => $.common.cancel)}
          </Button>
          <Button loading={connecting} disabled={!canConnect || connecting} onClick={onConnect}>
            {t(($) => $.step_runtime.continue)}
            <ArrowRight />
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
