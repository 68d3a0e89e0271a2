/*
 * Gets the daemon out of the way of an update, and restores the earlier state if the update is
 * abandoned. `prepareDaemonForInstall` holds the sequence and its time limit, and reaches the
 * daemon only through the steps it is given. `createUpdateHold` supplies the real steps and keeps
 * the earlier wish on the manager, from the first preparation until the resume call.
 */
import { setTimeout as wait } from 'node:timers/promises'
import type { DaemonManager } from './daemon-manager.ts'
import { daemonStatusAlive, fetchProfileHealth, isExternal } from './health.ts'
import { stopDaemon } from './lifecycle.ts'
import { daemonProcessExists } from './profile-files.ts'
import type { StatusPoll } from './status-poll.ts'

export type InstallPreparation = { kind: 'ready' | 'timeout' } | { kind: 'busy'; activeTasks: number }

export interface DaemonProbe {
  alive: boolean
  pid: number | undefined
  activeTasks: number
  externallyManaged: boolean
}

export interface InstallSteps {
  probe: () => Promise<DaemonProbe | undefined>
  stop: (signal: AbortSignal) => Promise<unknown>
  processExists: (pid: number) => boolean
  sleep: (milliseconds: number) => Promise<unknown>
}
export interface PreparationOptions {
  interruptActiveTasks: boolean
  timeoutMs?: number
}

const probeInterval = 250

/** Stops the daemon before an installer replaces its files, and waits until its process has exited. */
export async function prepareDaemonForInstall(
  { probe, stop, processExists, sleep }: InstallSteps,
  { interruptActiveTasks, timeoutMs = 15_000 }: PreparationOptions,
): Promise<InstallPreparation> {
  // Losing the race doesn't stop `prepare`, so this signal tells it to end.
  const patience = new AbortController()
  const { signal } = patience
  const timedOut = { kind: 'timeout' } as const

  async function prepare(): Promise<InstallPreparation> {
    const first = await probe()
    // The probe may outlast the limit. Without this check a late answer would still stop the
    // daemon after the caller was told `timeout`.
    if (signal.aborted) return timedOut
    if (!first?.alive || first.externallyManaged) return { kind: 'ready' }
    if (!interruptActiveTasks && first.activeTasks > 0) return { kind: 'busy', activeTasks: first.activeTasks }
    try {
      await stop(signal)
    } catch (error) {
      // Not fatal: the loop below judges by whether the daemon is really gone, not by what `stop`
      // reported.
      console.error('[updater] daemon stop failed:', error)
    }
    while (!signal.aborted) {
      const now = await probe()
      if (signal.aborted) break
      // The daemon can cease to answer before its process has exited, so the process from the
      // first probe must be gone too. Without a pid, silence has to suffice.
      if (!now?.alive && (first.pid === undefined || !processExists(first.pid))) return { kind: 'ready' }
      await sleep(probeInterval)
    }
    return timedOut
  }

  let timer: NodeJS.Timeout | undefined
  const limit = new Promise<InstallPreparation>((resolve) => {
    // `setTimeout` passes its third argument to `resolve`, so the promise yields `timedOut`.
    timer = setTimeout(resolve, timeoutMs, timedOut)
  })
  try {
    return await Promise.race([prepare(), limit])
  } finally {
    // Otherwise the timer would stay pending for up to 15 seconds after an early result.
    clearTimeout(timer)
    patience.abort()
  }
}

/** Keeps the daemon stopped while an update is installed. */
export function createUpdateHold(manager: DaemonManager, poll: StatusPoll) {
  return {
    async prepareDaemonForUpdateInstall(options: PreparationOptions): Promise<InstallPreparation> {
      // Keeps the first value: on a second preparation `desiredDaemonRunning` is already false,
      // and storing that would make the resume call leave the daemon stopped. The hold stays in
      // place even if the outcome is `busy` or `timeout`.
      manager.desiredRunningBeforeUpdateStop ??= manager.desiredDaemonRunning
      manager.setDesiredDaemonRunning(false)
      poll.stopPolling()
      return prepareDaemonForInstall(
        {
          // Without a profile or an answer the result is falsy, which counts as not alive.
          async probe() {
            const profile = manager.ensureActiveProfile()
            const health = profile && (await fetchProfileHealth(manager, profile))
            return (
              health && {
                alive: daemonStatusAlive(health.status),
                pid: health.pid,
                activeTasks: health.active_task_count ?? 0,
                externallyManaged: isExternal(manager, health),
              }
            )
          },
          async stop(signal) {
            const { success, error } = await manager.lifecycleOperations.runForeground(() =>
              stopDaemon(manager, { signal }),
            )
            // Turns a reported failure into an exception, which `prepareDaemonForInstall` logs
            // before it goes on probing.
            if (!success) throw new Error(error || 'daemon stop failed')
          },
          processExists: daemonProcessExists,
          sleep: wait,
        },
        options,
      )
    },
    /** Called if the update isn't installed after all. The recovery then restarts a daemon that was stopped for it. */
    resumeDaemonAfterAbortedUpdateInstall(): void {
      const desired = manager.desiredRunningBeforeUpdateStop
      // Nothing is held, so a repeated call has no effect.
      if (desired === undefined) return
      manager.desiredRunningBeforeUpdateStop = undefined
      manager.setDesiredDaemonRunning(desired)
      poll.startPolling()
    },
  }
}
