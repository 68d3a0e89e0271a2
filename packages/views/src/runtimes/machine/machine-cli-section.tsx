/*
 * Shows which version of the command-line tool a machine runs and drives its update. The outer
 * component picks the runtime that requests go through, and renders nothing, a plain version line
 * or the full section. The full section takes the update's state and its handlers from
 * useToolUpdate and maps them to a status, a note and buttons. An update in a known state takes
 * the place of the comparison with the latest release, except that failures regarded as neutral
 * appear as a mere note.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isNewerRelease, parseReleaseVersion } from '@quorvel/core/runtimes/cli-version.ts'
import type { RuntimeMachine } from '@quorvel/core/runtimes/runtime-machines.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { ArrowUp, Check, CircleAlert, CircleCheck, Clock, Lock, type LucideIcon } from 'lucide-react'
import type { ReactElement, ReactNode } from 'react'
import { isUnfinished, neutralFailure, useToolUpdate, type UpdateNote } from './use-tool-update.ts'

/** Returns the runtime through which the current user may update the machine's command-line tool, if there is one. */
export function machineUpdateRuntime(
  { mode, runtimes }: Pick<RuntimeMachine, 'mode' | 'runtimes'>,
  currentUserId: string | null,
  canManagePublicRuntimes = false,
): AgentRuntime | undefined {
  // Updates exist for local machines only, and without a user there is nobody to match against the
  // owners.
  if (mode !== 'local' || !currentUserId) return undefined
  // Users qualify through their own runtimes. Those who manage public runtimes also qualify
  // through public ones, but not through other people's private ones.
  const usable = runtimes.filter(
    ({ owner_id, visibility }) => owner_id === currentUserId || (canManagePublicRuntimes && visibility === 'public'),
  )
  // An offline runtime is still returned if no usable one is online, so the section can tell "not
  // reachable" from "not permitted". With A offline and B online the result is B; with both
  // offline it is A.
  return usable.find(({ status }) => status === 'online') ?? usable[0]
}

/**
 * A local machine whose version is unknown still counts if the user has a runtime to update it
 * through. The machine page uses the same test to decide whether to draw a card around the
 * section.
 */
export const machineHasCliInfo = (
  { cliVersion, mode }: Pick<RuntimeMachine, 'cliVersion' | 'mode'>,
  updateRuntime: AgentRuntime | undefined,
): boolean => cliVersion !== null || (mode === 'local' && updateRuntime !== undefined)

interface MachineCliSectionProps {
  machine: RuntimeMachine
  currentUserId: string | null
  canManagePublicRuntimes?: boolean
}

/** Shows the version of a machine's command-line tool, and lets the user update it. */
export function MachineCliSection({ machine, currentUserId, canManagePublicRuntimes }: MachineCliSectionProps) {
  const runtime = machineUpdateRuntime(machine, currentUserId, canManagePublicRuntimes)
  if (!machineHasCliInfo(machine, runtime)) return null
  // The check above lets a machine that isn't local pass only with a known version, so cliVersion
  // can't be null in this text.
  if (machine.mode !== 'local')
    return <div className="px-4 py-3 font-mono text-label font-normal">{`CLI ${machine.cliVersion}`}</div>
  // The key remounts the section when another runtime is picked, so the update state of one
  // runtime is never shown for another.
  return (
    <UpdateSection
      key={runtime?.id}
      runtimeId={runtime?.id}
      currentVersion={machine.cliVersion}
      isOnline={runtime?.status === 'online'}
      launchedBy={machine.launchedBy}
    />
  )
}

/**
 * A status without an icon is in progress and gets a spinner. A status missing from this table
 * gives undefined, and the section then behaves as if there were no status to show.
 */
const statusConfig: Record<string, { icon: LucideIcon | undefined; tone: string }> = {
  pending: { icon: undefined, tone: 'text-muted-foreground' },
  running: { icon: undefined, tone: 'text-foreground' },
  scheduled: { icon: Clock, tone: 'text-muted-foreground' },
  completed: { icon: CircleCheck, tone: 'text-success' },
  failed: { icon: CircleAlert, tone: 'text-destructive' },
  timeout: { icon: CircleAlert, tone: 'text-destructive' },
}

/**
 * The satisfies clause makes compilation fail if an UpdateNote has no entry here, and "as const"
 * keeps the text keys literal so that they can index the translations.
 */
const notes = {
  expired: { text: 'expired_note', tone: 'text-muted-foreground' },
  busy: { text: 'busy_note', tone: 'text-muted-foreground' },
  another_update: { text: 'another_update_note', tone: 'text-muted-foreground' },
  cancel_failed: { text: 'cancel_failed', tone: 'text-muted-foreground' },
  cancel_conflict: { text: 'cancel_conflict', tone: 'text-muted-foreground' },
  initiate_failed: { text: 'initiate_failed', tone: 'text-destructive' },
} as const satisfies Record<UpdateNote, object>

interface UpdateSectionProps {
  /**
   * Undefined if the user has no runtime to update through; a newer release is then marked as
   * read-only.
   */
  runtimeId: string | undefined
  currentVersion: string | null
  isOnline: boolean
  launchedBy: string | null
}

function UpdateSection({ runtimeId, currentVersion, isOnline, launchedBy }: UpdateSectionProps) {
  const { t } = useT('runtimes')
  const { latest, update, note, isSubmitting, isCancelling, handleUpdate, handleCancel } = useToolUpdate(
    runtimeId,
    currentVersion,
  )
  // A neutral failure is a refusal rather than a fault. An update that failed with "agent work is
  // starting or still active" gets no status, so the busy note appears and the update button
  // remains available.
  const neutral = update ? neutralFailure(update) : undefined
  const status = update && !neutral ? statusConfig[update.status] : undefined
  // A note from the hook comes first, as only one note is shown at a time.
  const shownNote = note ?? neutral
  // A daemon launched by the desktop application shows who manages it instead of an update button,
  // though the progress of an update is still displayed. Cancelling needs a runtime and an update
  // that is both cancellable and unfinished. A failed update can be retried from its error box;
  // one that timed out shows just the error.
  return (
    <div className="flex flex-col gap-2 px-4 py-3">
      <div className="flex min-h-6 flex-wrap items-center gap-x-2 gap-y-1">
        <span className="text-muted-foreground">{t(($) => $.update.cli_version_label)}</span>
        <Mono>{currentVersion ?? t(($) => $.update.version_unknown)}</Mono>
        {launchedBy === 'desktop' ? (
          <Hinted hint={t(($) => $.update.managed_by_desktop_title)}>
            <span className="text-muted-foreground">{t(($) => $.update.managed_by_desktop)}</span>
          </Hinted>
        ) : (
          !status && (
            <VersionState
              currentVersion={currentVersion}
              latest={latest}
              hasRuntime={runtimeId !== undefined}
              {...(isOnline && { onUpdate: handleUpdate })}
              isSubmitting={isSubmitting}
            />
          )
        )}
        {update && status && (
          <span className={cn('flex items-center gap-1.5', status.tone)}>
            {status.icon ? <status.icon size={14} aria-hidden /> : <Spinner className="size-3.5" />}
            {t(($) => $.update.status[update.status])}
            {update.status === 'scheduled' && update.target_version && <Mono>{`→ ${update.target_version}`}</Mono>}
          </span>
        )}
        {update?.cancellable && isUnfinished(update) && runtimeId && (
          <Button variant="ghost" size="xs" loading={isCancelling} onClick={handleCancel}>
            {t(($) => $.update.cancel)}
          </Button>
        )}
      </div>
      {update && status && update.status === 'scheduled' && (
        <p className="text-caption text-muted-foreground">
          {update.active_tasks > 0 && `${t(($) => $.update.scheduled_tasks, { running: update.active_tasks })} · `}
          {t(($) => $.update.note_no_interrupt)}
        </p>
      )}
      {update?.status === 'completed' && update.output && (
        <p className="rounded-md bg-success-wash px-3 py-2 text-label font-normal text-success">{update.output}</p>
      )}
      {update && status && (update.status === 'failed' || update.status === 'timeout') && (
        <div className="flex items-start gap-2 rounded-md bg-destructive-wash px-3 py-2 text-label font-normal text-destructive">
          <span className="min-w-0 flex-1 wrap-anywhere">{update.error || t(($) => $.update.unknown_error)}</span>
          {update.status === 'failed' && (
            <Button variant="ghost" size="xs" onClick={handleUpdate}>
              {t(($) => $.update.retry)}
            </Button>
          )}
        </div>
      )}
      {shownNote && (
        <p role="status" className={cn('text-caption', notes[shownNote].tone)}>
          {t(($) => $.update[notes[shownNote].text])}
        </p>
      )}
    </div>
  )
}

const Mono = ({ children }: { children: ReactNode }) => (
  <span className="font-mono text-label font-normal">{children}</span>
)

const Hinted = ({ hint, children }: { hint: string; children: ReactElement }) => (
  <TooltipHint label={hint}>{children}</TooltipHint>
)

interface VersionStateProps {
  currentVersion: string | null
  latest: string | undefined
  hasRuntime: boolean
  /** Undefined if the machine can't be reached. */
  onUpdate?: () => void
  isSubmitting: boolean
}

/** Shows whether the installed version is the latest release, and offers the update if it isn't. */
function VersionState({ currentVersion, latest, hasRuntime, onUpdate, isSubmitting }: VersionStateProps) {
  const { t } = useT('runtimes')
  // There is nothing to compare, and the section already says that the version is unknown.
  if (!currentVersion) return null
  // Tested before the latest release is, so a local build is labelled even while that release is
  // unknown.
  if (!parseReleaseVersion(currentVersion))
    return (
      <Hinted hint={t(($) => $.update.local_build_title)}>
        <span className="text-muted-foreground">{t(($) => $.update.local_build)}</span>
      </Hinted>
    )
  // Without a known release it would be wrong to claim that the machine is up to date.
  if (!latest) return null
  // An installed version equal to or newer than the release counts as the latest. With release
  // v1.10.0, version 1.10.0 gets the check mark, while 1.9.0 goes on to the offer below.
  if (!isNewerRelease(latest, currentVersion))
    return (
      <span className="flex items-center gap-1 text-success">
        <Check size={14} aria-hidden />
        {t(($) => $.update.latest)}
      </span>
    )
  // The new version is named in every case. Without a runtime it comes with a lock, with an
  // offline runtime it stands alone, and with an online one it has the update button.
  return (
    <>
      <span>
        → <Mono>{latest}</Mono> {t(($) => $.update.available)}
      </span>
      {!hasRuntime && (
        <Hinted hint={t(($) => $.update.read_only_title)}>
          <span className="flex items-center gap-1 text-muted-foreground">
            <Lock size={12} aria-hidden />
            {t(($) => $.update.read_only)}
          </span>
        </Hinted>
      )}
      {hasRuntime && onUpdate && (
        <Button variant="outline" size="xs" loading={isSubmitting} onClick={onUpdate}>
          <ArrowUp />
          {t(($) => $.update.action)}
        </Button>
      )}
    </>
  )
}
