/*
 * Picks an icon for a machine from two of its fields, either as a component or drawn ready for use
 * beside a name.
 */
import type { RuntimeMachine } from '@quorvel/core/runtimes/runtime-machines.ts'
import { Cloud, Laptop, Server, type LucideIcon } from 'lucide-react'
import { createElement } from 'react'

type Kind = Pick<RuntimeMachine, 'isCurrent' | 'mode'>

export const machineIcon = ({ isCurrent, mode }: Kind): LucideIcon => {
  // Checked first, so the current machine gets the laptop even if its mode is "cloud".
  if (isCurrent) return Laptop
  return mode === 'cloud' ? Cloud : Server
}

/** The icon shown next to a machine's name. */
export const MachineIcon = ({ machine }: { machine: Kind }) =>
  createElement(machineIcon(machine), { size: 16, 'aria-hidden': true, className: 'flex-none text-muted-foreground' })
