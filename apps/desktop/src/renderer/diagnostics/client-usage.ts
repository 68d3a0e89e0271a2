import type { DaemonAPI, DaemonStatus, RuntimeProbe, Unsubscribe } from '@quorvel/core/desktop/bridge.ts'
import type { StorageAdapter } from '@quorvel/core/types/client.ts'

const LAST_RUNTIME_PREFIX = 'quorvel_runtime_probe_last_reported'

/** Equal for equal runtimes, regardless of the order of their providers. */
export function runtimeProbeSignature(probe: RuntimeProbe): string {
  if (probe.probeResult === 'error') return 'error'
  const { runtimeCount, providerSummary, onlineCount, offlineCount } = probe
  const providers = Object.entries(providerSummary).toSorted(([a], [b]) => a.localeCompare(b))
  return JSON.stringify({ runtimeCount, providers, onlineCount, offlineCount })
}

function clientUsageReport(installId: string, probe: RuntimeProbe) {
  if (probe.probeResult === 'error') return { install_id: installId, runtime: { probe_result: 'error' as const } }
  return {
    install_id: installId,
    runtime: {
      probe_result: 'success' as const,
      runtime_count: probe.runtimeCount,
      provider_summary: probe.providerSummary,
      online_count: probe.onlineCount,
      offline_count: probe.offlineCount,
    },
  }
}

export interface UsageReportDependencies {
  daemon: Pick<DaemonAPI, 'setTargetApiUrl' | 'probeRuntimes'>
  apiUrl: string
  getUserId: () => string | undefined
  getInstallId: () => string
  send: (report: ReturnType<typeof clientUsageReport>) => Promise<unknown>
  storage: Pick<StorageAdapter, 'getItem' | 'setItem'>
  now: () => Date
}

/**
 * Creates a function that reports this machine's runtimes to the server, once a day for each distinct state. Calls
 * during a run cause one more run after it.
 */
export function createUsageReport(dependencies: UsageReportDependencies): () => Promise<void> {
  const { daemon, apiUrl, getUserId, getInstallId, send, storage, now } = dependencies
  let isRunning = false
  let isWanted = false

  async function report(userId: string): Promise<void> {
    await daemon.setTargetApiUrl(apiUrl)
    const installId = getInstallId()
    const probe = await daemon.probeRuntimes()
    if (getUserId() !== userId) {
      isWanted = true // the user has changed, and this result belongs to the previous one
      return
    }
    const key = [LAST_RUNTIME_PREFIX, userId, installId].join(':')
    const state = `${now().toISOString().slice(0, 10)}:${runtimeProbeSignature(probe)}`
    if (storage.getItem(key) === state) return
    await send(clientUsageReport(installId, probe))
    storage.setItem(key, state)
  }

  return async function probeAndReport() {
    const userId = getUserId()
    if (!userId) return
    if (isRunning) {
      isWanted = true
      return
    }
    isRunning = true
    await report(userId).catch(() => {}) // retried on the next window focus or daemon change
    isRunning = false
    if (!isWanted) return
    isWanted = false
    await probeAndReport()
  }
}

const settledStates = new Set<DaemonStatus['state']>([
  'running',
  'stopped',
  'auth_expired',
  'cli_not_found',
  'recovery_paused',
])

/**
 * Returns a string that changes when the daemon's runtimes may have changed. Undefined during transitions such as
 * "starting".
 */
export function daemonSignal({ state, agents = [] }: DaemonStatus): string | undefined {
  return settledStates.has(state) ? `${state}:${agents.toSorted().join(',')}` : undefined
}

/**
 * Calls back when this machine's daemon has started, stopped or found other agent programs. `isChange` is false for the
 * first known status if the daemon was already in that state.
 */
export function onDaemonStatus(callback: (isChange: boolean) => void): Unsubscribe | undefined {
  let lastSignal: string | undefined
  let hasBegun = false
  return window.daemonAPI?.onStatusChange((status) => {
    hasBegun ||= status.state === 'starting'
    const signal = daemonSignal(status)
    if (signal === undefined || signal === lastSignal) return
    const isChange = lastSignal !== undefined || hasBegun
    lastSignal = signal
    callback(isChange)
  })
}
