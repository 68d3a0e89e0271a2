import type { AgentRuntime } from '../types/runtime.ts'
import { buildRuntimeMachines, type RuntimeMachine } from './runtime-machines.ts'

/** Identifies the connection to hosted agents in URLs of machines. */
export const QODER_RUNTIME_LOCATOR = 'qoder-cloud'
/** The provider of runtimes that host their own agents. */
export const QODER_PROVIDER = 'qoder_cloud'

/** Identifies this computer until its daemon has reported an id. */
export const LOCAL_MACHINE_LOCATOR = 'local:placeholder'

export const isQoderLocator = (locator: string, runtimes: readonly AgentRuntime[]): boolean =>
  locator === QODER_RUNTIME_LOCATOR ||
  runtimes.some(({ id, provider }) => id === locator && provider === QODER_PROVIDER)

/** Whether the machine only represents the connection to hosted agents. */
export const isQoderMachine = ({ runtimes }: Pick<RuntimeMachine, 'runtimes'>): boolean =>
  runtimes.length > 0 && runtimes.every(({ provider }) => provider === QODER_PROVIDER)

/** Finds a machine by its id or, for older links, by the id of one of its runtimes. */
export const findMachine = (machines: readonly RuntimeMachine[], locator: string): RuntimeMachine | undefined =>
  machines.find(({ id }) => id === locator) ??
  // The page may have been opened before the daemon reported its id, which then replaced the placeholder.
  (locator === LOCAL_MACHINE_LOCATOR ? machines.find(({ isCurrent }) => isCurrent) : undefined) ??
  machines.find(({ runtimes }) => runtimes.some(({ id }) => id === locator))

export interface RuntimeSettingsTarget {
  machine: RuntimeMachine
  runtime: AgentRuntime
}

/** The machine and runtime in the URL of a runtime page. `now` is in milliseconds. */
export function resolveRuntimeSettingsTarget(
  runtimes: readonly AgentRuntime[],
  machineId: string,
  runtimeId: string,
  now: number = Date.now(),
): RuntimeSettingsTarget | undefined {
  const machine = findMachine(buildRuntimeMachines(runtimes, { now }), machineId)
  const runtime = machine?.runtimes.find(({ id }) => id === runtimeId)
  return machine && runtime && { machine, runtime }
}
