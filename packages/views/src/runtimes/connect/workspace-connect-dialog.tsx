/*
 * Guides the user through connecting a machine and switches by itself to a success view once one
 * is online. `useNewMachine` supplies the signal: while it returns undefined the instructions are
 * shown, and its runtime id then becomes the target of the success view's link. Between the two,
 * `usePresence` keeps the instructions mounted so that they can animate out. The setup commands
 * come from `useDaemonSetupCommands`, and the parts that need them appear only when its status is
 * `ready`.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths, useWorkspaceSlug } from '@quorvel/core/paths/workspace-slug.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { CopyCheckIcon } from '@quorvel/ui/components/copy-check-icon.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@quorvel/ui/components/dialog.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { useCopyFeedback } from '@quorvel/ui/hooks/use-copy-feedback.ts'
import { Check, ChevronRight, SquareTerminal } from 'lucide-react'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { CliInstallCommand } from '../components/cli-install-command.tsx'
import type { DaemonCommands } from '../../platform/daemon-setup.ts'
import { usePresence } from '../../popups/use-presence.ts'
import { useDaemonSetupCommands } from '../components/use-daemon-setup-commands.ts'
import { CommandStep } from './command-step.tsx'
import { useNewMachine } from './use-new-machine.ts'

/**
 * Both ids are read by `useNewMachine`, which keeps the machines it has seen in state. Whoever
 * renders the dialog must therefore remount it when either id changes.
 */
export interface WorkspaceConnectDialogProps {
  workspaceId: string
  /** The user whose new machine the dialog waits for. */
  userId: string | undefined
  /**
   * Called when the dialog is dismissed or cancelled, and also before a success button navigates.
   * The dialog is always rendered open, so the parent has to unmount it here.
   */
  onClose: () => void
}

/** Shows the commands that connect another machine, and waits until it is online. */
export function WorkspaceConnectDialog({ workspaceId, userId, onClose }: WorkspaceConnectDialogProps) {
  const paths = useWorkspacePaths()
  // Without a workspace slug in the context, the success buttons close the dialog but do not
  // navigate.
  const hasWorkspace = Boolean(useWorkspaceSlug())
  const { push } = useNavigationActions()
  const newRuntimeId = useNewMachine(workspaceId, userId)
  // Once an id arrives, `presence` stays truthy while the instructions leave. The render condition
  // below tests both values, so the success view mounts only after that, and the two never show
  // together. The test for undefined also narrows the id to a string for `runtimeDetail`.
  const instructions = usePresence<HTMLDivElement>(newRuntimeId === undefined)
  // Closes first, so that the dialog does not stay open over the page it leads to.
  const leaveTo = (path: string) => {
    onClose()
    if (hasWorkspace) push(path)
  }
  // `onOpenChange` reports both directions, but only a change to closed is passed on. The
  // `leaving` classes match the value of `data-presence` set on the wrapper, so the two must be
  // changed together.
  return (
    <Dialog open onOpenChange={(open) => !open && onClose()}>
      <DialogContent className="max-h-[calc(100%-2rem)] sm:max-w-2xl">
        {newRuntimeId === undefined || instructions.presence ? (
          <div
            ref={instructions.ref}
            data-presence={instructions.presence}
            className={cn(
              'flex min-h-0 flex-col gap-4',
              'data-[presence=leaving]:animate-out data-[presence=leaving]:duration-150 data-[presence=leaving]:fade-out-0 motion-safe:data-[presence=leaving]:slide-out-to-top-2',
            )}
          >
            <InstructionsStep onClose={onClose} />
          </div>
        ) : (
          <SuccessStep
            onOpenAgents={() => leaveTo(paths.agents())}
            onOpenRuntime={() => leaveTo(paths.runtimeDetail(newRuntimeId))}
          />
        )}
      </DialogContent>
    </Dialog>
  )
}

/**
 * The body scrolls while the header and footer stay in place, so Cancel remains reachable in a low
 * window. The install command in step 1 does not depend on the setup commands and is shown in
 * every status.
 */
function InstructionsStep({ onClose }: { onClose: () => void }) {
  const { t } = useT('runtimes')
  // The status decides what follows step 1. With `ready` come the setup command, the listening
  // line and the troubleshooting part; any other status puts a notice in step 2 and leaves the
  // rest out.
  const commands = useDaemonSetupCommands()
  return (
    <>
      <DialogHeader>
        <DialogTitle>{t(($) => $.connect.title)}</DialogTitle>
        <DialogDescription>{t(($) => $.connect.description)}</DialogDescription>
      </DialogHeader>
      <div className="-m-1 flex min-h-0 flex-col gap-5 overflow-y-auto p-1">
        <CommandStep n={1} label={t(($) => $.connect.step1_label)}>
          <CliInstallCommand
            labels={{
              group: t(($) => $.connect.platform_group),
              macosLinux: t(($) => $.connect.platform_macos_linux),
              windows: t(($) => $.connect.platform_windows),
            }}
          >
            {(command) => <CommandRow command={command} />}
          </CliInstallCommand>
        </CommandStep>
        <CommandStep n={2} label={t(($) => $.connect.step2_label)}>
          {commands.status === 'ready' ? (
            <>
              <CommandRow command={commands.setupCmd} />
              <p className="text-caption text-muted-foreground">{t(($) => $.connect.step2_hint)}</p>
            </>
          ) : (
            <DaemonSetupNotice status={commands.status} />
          )}
        </CommandStep>
        {commands.status === 'ready' && (
          <>
            <LiveListening />
            <TroubleshootingDetails tokenCommand={commands.tokenCmd} />
          </>
        )}
      </div>
      <DialogFooter>
        <Button variant="outline" onClick={onClose}>
          {t(($) => $.connect.cancel)}
        </Button>
      </DialogFooter>
    </>
  )
}

/** Explains why the setup commands are not available. */
function DaemonSetupNotice({ status }: { status: Exclude<DaemonCommands['status'], 'ready'> }) {
  // The status doubles as part of the translation key: `loading` reads `setup_loading` in a
  // neutral tone, and the other statuses get a warning. A new status therefore needs a text of its
  // own.
  const { t } = useT('runtimes')
  return <Notice tone={status === 'loading' ? 'neutral' : 'warning'}>{t(($) => $.connect[`setup_${status}`])}</Notice>
}

/**
 * Tells the user that the dialog is waiting and needs no further click. `role="status"` lets
 * screen readers announce the text, while the pulsing dot is hidden from them and stops moving
 * under reduced motion.
 */
function LiveListening() {
  const { t } = useT('runtimes')
  return (
    <p role="status" className="flex items-center gap-2.5 text-muted-foreground">
      <span aria-hidden className="relative flex size-2">
        <span className="absolute inset-0 animate-ping rounded-full bg-success opacity-60 motion-reduce:hidden" />
        <span className="relative size-2 rounded-full bg-success" />
      </span>
      {t(($) => $.connect.live_listening)}
    </p>
  )
}

/**
 * Offers the token command in place of the setup command, which is why its step repeats number 2
 * and the label of the second step above.
 */
function TroubleshootingDetails({ tokenCommand }: { tokenCommand: string }) {
  const { t } = useT('runtimes')
  // The commands double as React keys in the list below, so they must stay distinct. Only their
  // labels are translated.
  const checks = [
    { label: t(($) => $.connect.trouble_check_status), command: 'quorvel daemon status' },
    { label: t(($) => $.connect.trouble_view_logs), command: 'quorvel daemon logs -f' },
  ]
  return (
    <details className="group/trouble">
      <summary className="flex w-fit list-none items-center gap-1 rounded-sm text-muted-foreground hover:text-foreground">
        <ChevronRight
          size={14}
          aria-hidden
          className="transition-[rotate] group-open/trouble:rotate-90 motion-reduce:transition-none"
        />
        {t(($) => $.connect.troubleshooting)}
      </summary>
      <div className="flex flex-col gap-4 pt-3">
        <p>{t(($) => $.connect.trouble_intro)}</p>
        <CommandStep n={2} label={t(($) => $.connect.step2_label)}>
          <CommandRow command={tokenCommand} />
        </CommandStep>
        <p className="text-caption text-pretty text-muted-foreground">
          {t(($) => $.connect.trouble_token_hint_prefix)}{' '}
          <em className="font-medium text-foreground not-italic">
            {t(($) => $.connect.trouble_token_hint_destination)}
          </em>{' '}
          {t(($) => $.connect.trouble_token_hint_suffix)}
        </p>
        <ul className="flex flex-col gap-1.5">
          {checks.map(({ label, command }) => (
            <li key={command} className="flex flex-wrap items-center justify-between gap-2">
              {label}
              <code className="rounded-xs bg-muted px-1.5 py-0.5 font-mono text-caption">{command}</code>
            </li>
          ))}
        </ul>
      </div>
    </details>
  )
}

/**
 * Long commands break at any character instead of widening the dialog, and line breaks inside them
 * are kept. The copy button receives the original string, so the visual wrapping never ends up in
 * the clipboard.
 */
function CommandRow({ command }: { command: string }) {
  const { t } = useT('runtimes')
  return (
    <div className="flex items-start gap-2.5 rounded-md border border-surface-border bg-surface-sunken py-1.5 pr-1.5 pl-3">
      <SquareTerminal size={16} aria-hidden className="mt-1.5 flex-none text-muted-foreground" />
      <code className="min-w-0 flex-1 py-1 font-mono text-label font-normal break-all whitespace-pre-wrap select-text">
        {command}
      </code>
      <CopyButton text={command} label={t(($) => $.connect.copy_aria)} />
    </div>
  )
}

/**
 * Calls the copy hook itself, so the check mark belongs to the button that was pressed and not to
 * the whole list of commands.
 */
function CopyButton({ text, label }: { text: string; label: string }) {
  const { copied, copy } = useCopyFeedback()
  return (
    <IconButton label={label} onClick={() => void copy(text)}>
      <CopyCheckIcon copied={copied} />
    </IconButton>
  )
}

/**
 * Knows neither the runtime id nor the paths. Both callbacks go through `leaveTo` in the dialog,
 * which closes it before navigating. Its entry animation follows the exit of the instructions,
 * since it mounts only after they are gone.
 */
function SuccessStep({ onOpenAgents, onOpenRuntime }: { onOpenAgents: () => void; onOpenRuntime: () => void }) {
  const { t } = useT('runtimes')
  return (
    <div className="flex flex-col gap-5 duration-200 animate-in fade-in-0 motion-safe:slide-in-from-bottom-2">
      <DialogHeader>
        <DialogTitle>{t(($) => $.connect.success_title)}</DialogTitle>
        <DialogDescription>{t(($) => $.connect.success_description)}</DialogDescription>
      </DialogHeader>
      <span className="mx-auto my-4 grid size-16 place-items-center rounded-full bg-success-wash text-success">
        <Check size={28} aria-hidden />
      </span>
      <DialogFooter>
        <Button variant="ghost" onClick={onOpenRuntime}>
          {t(($) => $.connect.view_runtime)}
        </Button>
        <Button onClick={onOpenAgents}>
          {t(($) => $.connect.create_agent)}
          <ChevronRight />
        </Button>
      </DialogFooter>
    </div>
  )
}
