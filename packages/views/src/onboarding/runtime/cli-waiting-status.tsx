import { formatElapsed } from '@quorvel/core/lib/two-digits.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useState } from 'react'
import { useDaemonSetupCommands } from '../../runtimes/components/use-daemon-setup-commands.ts'
import { useActivityNow } from '../../runs/activity/elapsed-time.ts'

/** The stages of the wait, longest first. `from` is the number of seconds after which a stage begins. */
const STAGES = [
  { stage: 'stalled', from: 90 },
  { stage: 'slow', from: 45 },
  { stage: 'midway', from: 15 },
  { stage: 'normal', from: 0 },
] as const

const waitingStage = (elapsed: number): (typeof STAGES)[number]['stage'] =>
  STAGES.find(({ from }) => elapsed >= from)?.stage ?? 'normal'

/** Shows that the page is waiting for a daemon to register, for how long, and what to try when that takes longer than usual. */
export function CliWaitingStatus({ dialogOpen }: { dialogOpen: boolean }) {
  const { t } = useT('onboarding')
  const commands = useDaemonSetupCommands()
  const isCounting = dialogOpen && commands.status === 'ready'
  const now = useActivityNow(isCounting)
  const [startedAt, setStartedAt] = useState(now)
  if (!isCounting && startedAt !== now) setStartedAt(now)
  if (commands.status !== 'ready') return null

  const elapsed = (now - startedAt) / 1000
  const stage = waitingStage(elapsed)
  return (
    <div className="rounded-card border border-surface-border p-3.5">
      <div className="flex items-center gap-2 text-label">
        <span aria-hidden className="size-2 animate-pulse rounded-full bg-success motion-reduce:animate-none" />
        <strong className="font-medium">{t(($) => $.step_platform.live_listening)}</strong>
        <span className="ml-auto text-muted-foreground tabular-nums">{formatElapsed(elapsed)}</span>
      </div>
      <p aria-live="polite" className="mt-1.5 text-label font-normal text-muted-foreground">
        {t(($) => $.step_platform[`stage_${stage}_prefix`])}
        {stage === 'stalled' ? (
          <strong className="font-medium text-foreground">{t(($) => $.step_platform.stage_stalled_term)}</strong>
        ) : (
          <code className="font-mono break-all text-foreground">{commands.setupCmd}</code>
        )}
        {t(($) => $.step_platform[`stage_${stage}_suffix`])}
      </p>
    </div>
  )
}
