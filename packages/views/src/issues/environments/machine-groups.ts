import type { RuntimeMachine } from '@quorvel/core/runtimes/runtime-machines.ts'

export interface MachineGroup<Item> {
  /** The machine's id, or "unknown". */
  key: string
  machine: RuntimeMachine | undefined
  /** Whether all runtimes of the machine are offline. */
  offline: boolean
  items: Item[]
}

interface Machines {
  machineOf: (runtimeId: string | null) => RuntimeMachine | undefined
  isOffline: (runtimeId: string | null) => boolean
}

/** Groups environments by machine: online machines first, and this computer before others. */
export function groupByMachine<Item>(
  items: readonly Item[],
  runtimeOf: (item: Item) => string | null,
  { machineOf, isOffline }: Machines,
): MachineGroup<Item>[] {
  const groups = new Map<string, MachineGroup<Item>>()
  for (const item of items) {
    const runtimeId = runtimeOf(item)
    const machine = machineOf(runtimeId)
    const key = machine?.id ?? 'unknown'
    const offline = isOffline(runtimeId)
    const group = groups.get(key)
    if (group) {
      group.items.push(item)
      group.offline &&= offline
    } else groups.set(key, { key, machine, offline, items: [item] })
  }
  const rank = ({ offline, machine }: MachineGroup<Item>) => (offline ? 2 : 0) + (machine?.isCurrent ? 0 : 1)
  return [...groups.values()].toSorted((one, other) => rank(one) - rank(other))
}
