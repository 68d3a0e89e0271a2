import type { QoderConnection } from '@quorvel/core/api/endpoints/qoder.ts'
import { QODER_PROVIDER } from '@quorvel/core/runtimes/machine-locator.ts'
import { providerDisplayName } from '@quorvel/core/runtimes/provider-names.ts'
import { isRuntimeUsableForUser } from '@quorvel/core/runtimes/runtime-access.ts'
import { runtimeRowLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import type { RuntimeMachine } from '@quorvel/core/runtimes/runtime-machines.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'

/** One runtime that can be chosen. */
export interface HarnessOption {
  runtime: AgentRuntime
  label: string
  version?: string
  /** Made from a custom runtime profile. */
  custom: boolean
}

export interface MachineChoice {
  machine: RuntimeMachine
  /** Only those that the person may use, by label. */
  harnesses: HarnessOption[]
}

export interface RuntimeChoiceGroups {
  /** This computer. */
  local: MachineChoice | undefined
  remotes: MachineChoice[]
  /** Machines on which the person may use nothing. */
  hiddenRemoteCount: number
  cloud: HarnessOption[]
  /** Stands for the workspace's connection to the hosted agents. */
  qoderRuntime: AgentRuntime | undefined
}

/** The number alone: programs also report their name or a build. */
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

/** The rows of a folded machine. A selected runtime is always among them, and a single one is never hidden. */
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

/** Null if the server doesn't offer the service. */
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

/** The machine with the runtimes that match. Null if nothing does. */
export function filterDevice({ machine, harnesses }: MachineChoice, query: string): MachineChoice | null {
  const matching = harnesses.filter((option) => harnessMatches(option, machine.title, query))
  return matching.length > 0 || includes(machine.title, query) ? { machine, harnesses: matching } : null
}
