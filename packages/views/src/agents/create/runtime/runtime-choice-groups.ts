import type { QoderConnection } from '@quorvel/core/api/endpoints/qoder.ts'
import { QODER_PROVIDER } from '@quorvel/core/runtimes/machine-locator.ts'
import { providerDisplayName } from '@quorvel/core/runtimes/provider-names.ts'
import { isRuntimeUsableForUser } from '@quorvel/core/runtimes/runtime-access.ts'
import { runtimeRowLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import type { RuntimeMachine } from '@quorvel/core/runtimes/runtime-machines.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'

/** A runtime that the user can select for a new agent. */
export interface HarnessOption {
  runtime: AgentRuntime
  label: string
  version?: string
  /** True for a runtime that was created from a custom profile. */
  custom: boolean
}

export interface MachineChoice {
  machine: RuntimeMachine
  /** The machine's runtimes that the user may use, sorted by label. */
  harnesses: HarnessOption[]
}

export interface RuntimeChoiceGroups {
  /** The computer on which this application runs. */
  local: MachineChoice | undefined
  remotes: MachineChoice[]
  /** The number of machines without any runtime that the user may use. */
  hiddenRemoteCount: number
  cloud: HarnessOption[]
  /** The runtime of the hosted service. The list shows its connection instead of this runtime. */
  qoderRuntime: AgentRuntime | undefined
}

/** Returns only the version number, because some programs also report their name or build. */
const shortVersion = (version: string) => /\d+(?:\.\d+)+/.exec(version)?.[0] ?? version.trim()

export function harnessOption(runtime: AgentRuntime, machineTitle: string): HarnessOption {
  const version = runtime.metadata?.['version']
  return {
    runtime,
    label:
      runtime.runtime_mode === 'cloud' ? providerDisplayName(runtime.provider) : runtimeRowLabel(runtime, machineTitle),
    ...(typeof version === 'string' && version && { version: shortVersion(version) }),
    custom: Boolean(runtime.profile_id),
  }
}

const byLabel = (a: HarnessOption, b: HarnessOption) => a.label.localeCompare(b.label)

export function buildRuntimeChoiceGroups(
  machines: readonly RuntimeMachine[],
  currentUserId: string | null,
): RuntimeChoiceGroups {
  const groups: RuntimeChoiceGroups = {
    local: undefined,
    remotes: [],
    hiddenRemoteCount: 0,
    cloud: [],
    qoderRuntime: undefined,
  }
  for (const machine of machines) {
    const usable = machine.runtimes.filter((runtime) => isRuntimeUsableForUser(runtime, currentUserId))
    const optionsOf = (runtimes: AgentRuntime[]) => runtimes.map((runtime) => harnessOption(runtime, machine.title))
    if (machine.section === 'cloud') {
      const [hosted = [], others = []] = [true, false].map((isQoder) =>
        usable.filter(({ provider }) => (provider === QODER_PROVIDER) === isQoder),
      )
      groups.cloud.push(...optionsOf(others))
      groups.qoderRuntime = hosted.findLast(({ status }) => status === 'online') ?? groups.qoderRuntime ?? hosted[0]
      continue
    }
    const choice = { machine, harnesses: optionsOf(usable).toSorted(byLabel) }
    if (machine.section === 'local') groups.local = choice
    else if (usable.length === 0) groups.hiddenRemoteCount += 1
    else groups.remotes.push(choice)
  }
  groups.cloud.sort(byLabel)
  return groups
}

/**
 * Splits a machine's runtimes into visible and hidden ones. The selected runtime is always visible. If only one would
 * be hidden, all are visible.
 */
export function previewOptions(
  options: readonly HarnessOption[],
  selectedRuntimeId: string | null,
  limit: number,
): { shown: readonly HarnessOption[]; hidden: readonly HarnessOption[] } {
  if (options.length <= limit + 1) return { shown: options, hidden: [] }
  const selected = options.slice(limit).find(({ runtime }) => runtime.id === selectedRuntimeId)
  const shown = selected ? [...options.slice(0, limit - 1), selected] : options.slice(0, limit)
  return { shown, hidden: options.filter((option) => !shown.includes(option)) }
}

export type QoderChoiceState = 'ready' | 'starting' | 'not_configured' | 'error' | 'stopped'

/** Returns the state of the hosted service, or null if the server doesn't support it. */
export function qoderChoiceState(
  { configured, available, enabled, status }: Pick<QoderConnection, 'configured' | 'available' | 'enabled' | 'status'>,
  runtimeOnline: boolean,
): QoderChoiceState | null {
  if (!configured) return available ? 'not_configured' : null
  if (!enabled) return 'stopped'
  if (status === 'error') return 'error'
  return status === 'online' && runtimeOnline ? 'ready' : 'starting'
}

const includes = (text: string, query: string) => text.toLowerCase().includes(query.trim().toLowerCase())

export const harnessMatches = ({ label, runtime }: HarnessOption, place: string, query: string): boolean =>
  [label, place, runtime.provider].some((text) => includes(text, query))

/**
 * Returns the machine with only the runtimes that match the search. Returns null if neither a runtime nor the machine's
 * name matches.
 */
export function filterDevice({ machine, harnesses }: MachineChoice, query: string): MachineChoice | null {
  const matching = harnesses.filter((option) => harnessMatches(option, machine.title, query))
  return matching.length > 0 || includes(machine.title, query) ? { machine, harnesses: matching } : null
}
