import { capitalized } from '../lib/capitalized.ts'
import { timeOf } from '../lib/time-of.ts'
import type { AgentRuntime } from '../types/runtime.ts'
import { compactDeviceInfo, describeDevice, formatDeviceInfo, hostNameIn } from './device-info.ts'
import { deriveRuntimeHealth, type RuntimeHealth } from './runtime-health.ts'
import { splitRuntimeName } from './runtime-labels.ts'

// The server lists one runtime per agent program. Screens group them into machines.

export interface RuntimeMachineOptions {
  /** In milliseconds. */
  now: number
  /** The daemon of this computer. */
  localDaemonId?: string
  /** The device name of this computer. */
  localMachineName?: string
  currentUserId?: string
  workloadByRuntimeId?: ReadonlyMap<string, { runningCount: number; queuedCount: number }>
  /** Adds a placeholder for this computer when none of the machines is it. */
  ensureLocalMachine?: boolean
}

export interface RuntimeMachine {
  /** Grouping key, also used in routes. */
  id: string
  daemonId: string | null
  title: string
  subtitle: string | null
  /** A short description of the machine, such as "arm64 macOS". */
  deviceSummary: string | null
  deviceInfo: string | null
  /** Version of the command-line tool that runs the daemon. */
  cliVersion: string | null
  /** "desktop" when the desktop application manages the daemon. */
  launchedBy: string | null
  mode: AgentRuntime['runtime_mode']
  section: 'local' | 'remote' | 'cloud'
  /** Whether it is this computer. */
  isCurrent: boolean
  health: RuntimeHealth
  runtimes: AgentRuntime[]
  onlineCount: number
  issueCount: number
  runningCount: number
  queuedCount: number
  providerNames: string[]
  lastSeenAt: string | null
}

export interface RuntimeMachineGroup {
  id: string
  daemonId: string | null
  mode: AgentRuntime['runtime_mode']
  runtimes: AgentRuntime[]
}

const localMachineId = (daemonId: string) => `local:${daemonId}`

/** Id of the machine that a runtime belongs to. Hosted runtimes without a daemon are grouped by provider. */
export function runtimeMachineId({ id, daemon_id, runtime_mode, provider }: AgentRuntime): string {
  if (runtime_mode === 'cloud') return `cloud:${daemon_id || provider}`
  return daemon_id ? localMachineId(daemon_id) : `runtime:${id}`
}

/** Returns the common value of a list. Undefined if its values differ. */
function onlyValue(values: readonly (string | undefined)[]): string | undefined {
  const [first, ...others] = new Set(values)
  return others.length === 0 ? first : undefined
}

/** The machine's custom name. Runtimes registered after a rename may not have it yet, so missing names are ignored. */
export const sharedCustomName = (runtimes: readonly AgentRuntime[]): string | undefined =>
  onlyValue(runtimes.flatMap(({ custom_name }) => custom_name?.trim() || []))

const commonMachineDisplayName = (runtimes: readonly AgentRuntime[]): string | undefined =>
  onlyValue(runtimes.map(({ name }) => splitRuntimeName(name).machine))

const runtimeDeviceName = ({ name, device_info }: AgentRuntime): string | undefined =>
  splitRuntimeName(name).machine ?? hostNameIn(device_info)

/** Shortens random ids. Host names are kept, since some daemons use them as ids. */
export const shortDaemonId = (daemonId: string) => (/^[\da-f-]{16,}$/i.test(daemonId) ? daemonId.slice(0, 8) : daemonId)

/** Derives a machine's title from its runtimes. */
export function machineTitle(
  runtimes: readonly AgentRuntime[],
  { isCurrent = false, localMachineName }: { isCurrent?: boolean; localMachineName?: string } = {},
): string {
  const named = sharedCustomName(runtimes) ?? commonMachineDisplayName(runtimes)
  if (named) return named
  if (isCurrent && localMachineName) return localMachineName
  const [first] = runtimes
  if (!first) return 'Unknown machine'
  const device = runtimeDeviceName(first)
  if (device) return device
  if (first.runtime_mode === 'cloud') return `${capitalized(first.provider)} cloud`
  return first.daemon_id ? shortDaemonId(first.daemon_id) : 'Unknown machine'
}

function machineSubtitle(
  title: string,
  deviceInfo: string | null,
  daemonId: string | null,
  mode: AgentRuntime['runtime_mode'],
): string | null {
  const device = describeDevice(deviceInfo, title)
  if (device || mode === 'cloud' || !daemonId) return device
  const shortId = shortDaemonId(daemonId)
  return shortId === title ? null : shortId
}

/** Sorts runtimes by their last contact with the server, latest first. */
const compareRuntimeReports = (a: AgentRuntime, b: AgentRuntime) => timeOf(b.last_seen_at) - timeOf(a.last_seen_at)

const latestLastSeenAt = (runtimes: readonly AgentRuntime[]): string | null =>
  runtimes.toSorted(compareRuntimeReports)[0]?.last_seen_at ?? null

/** Reads a metadata value for the machine. Online runtimes come first, since offline ones may hold outdated values. */
export function currentMachineMetadata(runtimes: readonly AgentRuntime[], key: string): string | null {
  const online = runtimes.filter(({ status }) => status === 'online')
  for (const { metadata } of (online.length > 0 ? online : runtimes).toSorted(compareRuntimeReports)) {
    const value = metadata?.[key]
    if (typeof value === 'string' && value.trim()) return value.trim()
  }
  return null
}

const SEVERITY: Record<RuntimeHealth, number> = { online: 0, recently_lost: 1, offline: 2, long_offline: 3 }

/** Online if any runtime is. Otherwise the worst state among them. */
function machineHealth(healths: readonly RuntimeHealth[]): RuntimeHealth {
  if (healths.includes('online')) return 'online'
  return healths.reduce((worst, health) => (SEVERITY[health] > SEVERITY[worst] ? health : worst), 'recently_lost')
}

function isThisComputer(
  { daemonId, mode, runtimes }: RuntimeMachineGroup,
  { localDaemonId, localMachineName, currentUserId }: RuntimeMachineOptions,
): boolean {
  if (localDaemonId && daemonId === localDaemonId) return true
  // A device name alone isn't enough: other members' computers may share it.
  if (mode !== 'local' || !localMachineName || !currentUserId) return false
  if (!runtimes.some(({ owner_id }) => owner_id === currentUserId)) return false
  const wanted = localMachineName.toLowerCase()
  return [daemonId, ...runtimes.map(runtimeDeviceName)].some((name) => name?.toLowerCase() === wanted)
}

export function finalizeRuntimeMachine(group: RuntimeMachineGroup, options: RuntimeMachineOptions): RuntimeMachine {
  const { id, daemonId, mode } = group
  const runtimes = group.runtimes.toSorted((a, b) => a.provider.localeCompare(b.provider))
  const isCurrent = isThisComputer(group, options)
  const title = machineTitle(runtimes, { isCurrent, localMachineName: options.localMachineName })
  const deviceInfo = formatDeviceInfo(runtimes[0]?.device_info)
  const healths = runtimes.map((runtime) => deriveRuntimeHealth(runtime, options.now))
  const onlineCount = healths.filter((health) => health === 'online').length
  const workloads = runtimes.flatMap((runtime) => options.workloadByRuntimeId?.get(runtime.id) ?? [])
  return {
    id,
    daemonId,
    title,
    subtitle: machineSubtitle(title, deviceInfo, daemonId, mode),
    deviceSummary: compactDeviceInfo(deviceInfo, title),
    deviceInfo,
    cliVersion: currentMachineMetadata(runtimes, 'cli_version'),
    launchedBy: currentMachineMetadata(runtimes, 'launched_by'),
    mode,
    section: isCurrent ? 'local' : mode === 'cloud' ? 'cloud' : 'remote',
    isCurrent,
    health: machineHealth(healths),
    runtimes,
    onlineCount,
    issueCount: runtimes.length - onlineCount,
    runningCount: workloads.reduce((sum, { runningCount }) => sum + runningCount, 0),
    queuedCount: workloads.reduce((sum, { queuedCount }) => sum + queuedCount, 0),
    providerNames: [...new Set(runtimes.map(({ provider }) => provider))].toSorted(),
    lastSeenAt: latestLastSeenAt(runtimes),
  }
}

/** Represents this computer until its daemon has registered a runtime. */
export function placeholderLocalMachine({
  localDaemonId,
  localMachineName,
}: Pick<RuntimeMachineOptions, 'localDaemonId' | 'localMachineName'>): RuntimeMachine {
  return {
    id: localMachineId(localDaemonId || 'placeholder'),
    daemonId: localDaemonId || null,
    title: localMachineName || 'This machine',
    subtitle: null,
    deviceSummary: null,
    deviceInfo: null,
    cliVersion: null,
    launchedBy: null,
    mode: 'local',
    section: 'local',
    isCurrent: true,
    health: 'offline',
    runtimes: [],
    onlineCount: 0,
    issueCount: 0,
    runningCount: 0,
    queuedCount: 0,
    providerNames: [],
    lastSeenAt: null,
  }
}

const sectionRank: Record<RuntimeMachine['section'], number> = { local: 0, remote: 1, cloud: 2 }

export const compareRuntimeMachines = (a: RuntimeMachine, b: RuntimeMachine): number =>
  Number(b.isCurrent) - Number(a.isCurrent) ||
  sectionRank[a.section] - sectionRank[b.section] ||
  b.onlineCount - a.onlineCount ||
  a.title.localeCompare(b.title)

export function buildRuntimeMachines(
  runtimes: readonly AgentRuntime[],
  options: RuntimeMachineOptions,
): RuntimeMachine[] {
  const groups = new Map<string, RuntimeMachineGroup>()
  for (const runtime of runtimes) {
    const id = runtimeMachineId(runtime)
    const group = groups.get(id)
    if (group) group.runtimes.push(runtime)
    else groups.set(id, { id, daemonId: runtime.daemon_id ?? null, mode: runtime.runtime_mode, runtimes: [runtime] })
  }
  const machines = [...groups.values()].map((group) => finalizeRuntimeMachine(group, options))
  if (options.ensureLocalMachine && !machines.some(({ isCurrent }) => isCurrent))
    machines.push(placeholderLocalMachine(options))
  return machines.toSorted(compareRuntimeMachines)
}

export type RuntimeMachineFilter = 'all' | 'online' | 'issues'

function searchTextOf({ title, subtitle, deviceInfo, daemonId, runtimes }: RuntimeMachine): string {
  const texts = [
    title,
    subtitle,
    deviceInfo,
    daemonId,
    commonMachineDisplayName(runtimes),
    ...runtimes.map(({ provider }) => provider),
    ...runtimes.map(({ name }) => name),
    ...runtimes.map(({ custom_name }) => custom_name),
  ]
  return texts.filter(Boolean).join(' ').toLowerCase()
}

export function filterRuntimeMachines(
  machines: readonly RuntimeMachine[],
  query: string,
  filter: RuntimeMachineFilter,
): RuntimeMachine[] {
  const wanted = query.trim().toLowerCase()
  return machines
    .filter(({ onlineCount, issueCount }) => {
      if (filter === 'online') return onlineCount > 0
      return filter === 'issues' ? issueCount > 0 : true
    })
    .filter((machine) => !wanted || searchTextOf(machine).includes(wanted))
}

export const runtimeMachineCounts = (
  machines: readonly Pick<RuntimeMachine, 'onlineCount'>[],
): { total: number; online: number } => ({
  total: machines.length,
  online: machines.filter(({ onlineCount }) => onlineCount > 0).length,
})

/** Several runtimes can run on one machine. */
export const countRuntimeMachines = (runtimes: readonly AgentRuntime[]): number =>
  new Set(runtimes.map(runtimeMachineId)).size
