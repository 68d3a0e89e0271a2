/*
 * Lays out a download card, a command-line card and a card that can't be chosen yet, with a skip
 * button below. The command-line card opens a dialog where the user picks a runtime and a model.
 * The runtimes and the selection come from the picker hook, while the model, the dialog and the
 * busy flags are local state. Connecting and skipping both end in `onNext`, with a runtime or
 * without one, and a failure leaves the user on this step, free to try again.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { runtimeDisplayLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { ArrowRight, Download } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { StepFooter, StepHeading } from '../frame/step-blocks.tsx'
import { CliInstallDialog } from './cli-install-dialog.tsx'
import { ComingSoonCard } from './runtime-views.tsx'
import type { OnRuntimeChosen } from './step-runtime-connect.tsx'
import { useRuntimePicker } from './use-runtime-picker.ts'

/**
 * A path without a host, so it opens on the origin that serves the app.
 */
const DOWNLOAD_PAGE_URL = '/download'

/**
 * `onNext` serves both outcomes of the step, and `cliInstructions` is handed to the dialog
 * unchanged.
 */
interface StepPlatformForkProps {
  wsId: string
  wsSlug: string
  onNext: OnRuntimeChosen
  cliInstructions: ReactNode
}

/** The runtime step in a browser, which cannot start a daemon itself: download the desktop app, or use the command line. */
export function StepPlatformFork({ wsId, wsSlug, onNext, cliInstructions }: StepPlatformForkProps) {
  const { t } = useT('onboarding')
  // The hook runs as long as this step is mounted, not just while the dialog is open, so a runtime
  // that registers early is already listed when the user opens it.
  const { runtimes, selected, selectedId, setSelectedId, hasRuntimes } = useRuntimePicker(wsId, wsSlug)
  const [isDialogOpen, setDialogOpen] = useState(false)
  // Connecting and skipping have separate flags, so only the control that was used shows as
  // loading.
  const [isConnecting, setConnecting] = useState(false)
  const [isSkipping, setSkipping] = useState(false)
  // Empty until the user picks a model.
  const [model, setModel] = useState('')

  const connect = async () => {
    // `selected` is looked up in the current list, so it is also undefined when the chosen runtime
    // has since disappeared from it. The second check stops a repeated call while the first is
    // still running.
    if (!selected || isConnecting) return
    setConnecting(true)
    try {
      // An empty model becomes undefined, so the callback receives a model only if one was picked.
      await onNext(selected, model || undefined)
      // Reached only on success. After a failure the dialog stays open with the choice intact.
      setDialogOpen(false)
    } catch {
      // The flow has already shown the error.
    } finally {
      // Runs after a failure, too; otherwise the guard at the top would block each further
      // attempt.
      setConnecting(false)
    }
  }
  // Calling `onNext` without arguments is what marks the step as skipped. The flag is reset in any
  // case, so the button works again after an error.
  const skip = async () => {
    if (isSkipping) return
    setSkipping(true)
    try {
      await onNext()
    } catch {
      // The flow has already shown the error.
    } finally {
      setSkipping(false)
    }
  }
  return (
    <>
      <StepHeading title={t(($) => $.step_platform.headline)} description={t(($) => $.step_platform.lede)} />
      <div className="flex flex-col gap-3">
        <ForkPrimary onClick={() => window.open(DOWNLOAD_PAGE_URL, '_blank', 'noopener,noreferrer')} />
        <ForkAlt
          title={t(($) => $.step_platform.cli_title)}
          subtitle={t(($) => $.step_platform.cli_subtitle)}
          actionLabel={t(($) => $.step_platform.cli_action)}
          onAction={() => setDialogOpen(true)}
        />
        <ComingSoonCard
          title={t(($) => $.step_platform.cloud_title)}
          subtitle={t(($) => $.step_platform.cloud_subtitle)}
          badgeLabel={t(($) => $.step_platform.cloud_action)}
        />
      </div>
      <StepFooter hint={t(($) => $.step_platform.hint_default)}>
        <Button variant="ghost" size="lg" loading={isSkipping} disabled={isSkipping} onClick={() => void skip()}>
          {t(($) => $.step_runtime.skip)}
        </Button>
      </StepFooter>
      <CliInstallDialog
        workspaceSlug={wsSlug}
        open={isDialogOpen}
        onClose={() => setDialogOpen(false)}
        onConnect={() => void connect()}
        runtimes={runtimes}
        choice={{ runtimeId: selectedId ?? '', model }}
        onChoiceChange={(next) => {
          // The dialog reports runtime and model together. The selection is set only if the
          // runtime differs; setting an unchanged model has no effect.
          if (next.runtimeId !== selectedId) setSelectedId(next.runtimeId)
          setModel(next.model)
        }}
        hasRuntimes={hasRuntimes}
        canConnect={selected !== undefined}
        selectedName={selected && runtimeDisplayLabel(selected)}
        connecting={isConnecting}
        cliInstructions={cliInstructions}
      />
    </>
  )
}

/**
 * The entire card is the click target. Its slight lift on hover is turned off for users who prefer
 * reduced motion.
 */
function ForkPrimary({ onClick }: { onClick: () => void }) {
  const { t } = useT('onboarding')
  return (
    <button
      type="button"
      className="flex w-full items-center gap-4 rounded-card bg-foreground p-5 text-left text-background transition-transform hover:-translate-y-0.5 motion-reduce:transform-none"
      onClick={onClick}
    >
      <Download size={20} className="flex-none" />
      <span className="min-w-0 flex-1">
        <span className="block text-title-sm">{t(($) => $.step_platform.download_title)}</span>
        <span className="block text-label font-normal opacity-75">{t(($) => $.step_platform.download_subtitle)}</span>
      </span>
      <span className="flex h-7 flex-none items-center gap-1.5 rounded-full bg-background px-3 text-caption text-foreground">
        {t(($) => $.step_platform.download_button)}
        <ArrowRight size={14} aria-hidden />
      </span>
    </button>
  )
}

interface ForkAltProps {
  title: string
  subtitle: string
  actionLabel: string
  onAction: () => void
}

/**
 * Unlike in the download card, only the button at the end reacts to clicks, so the card itself is
 * no button and has no hover style.
 */
const ForkAlt = ({ title, subtitle, actionLabel, onAction }: ForkAltProps) => (
  <div className="flex items-center gap-4 rounded-card border border-surface-border bg-surface p-4">
    <span className="min-w-0 flex-1">
      <span className="block text-label">{title}</span>
      <span className="block text-label font-normal text-muted-foreground">{subtitle}</span>
    </span>
    <Button variant="outline" size="sm" onClick={onAction}>
      {actionLabel}
    </Button>
  </div>
)
