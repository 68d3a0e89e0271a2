import type { AgentRuntime } from '../types/runtime.ts'

type Named = Pick<AgentRuntime, 'name' | 'custom_name'>

/** Daemons call a runtime "Program (host)". A host may have parentheses in its own name. */
export function splitRuntimeName(name: string): { program: string; machine?: string } {
  const trimmed = name.trim()
  if (!trimmed.endsWith(')')) return { program: trimmed }
  let depth = 0
  for (let at = trimmed.length - 1; at >= 0; at -= 1) {
    if (trimmed[at] === ')') depth += 1
    else if (trimmed[at] === '(') depth -= 1
    if (depth > 0) continue
    const machine = trimmed.slice(at + 1, -1).trim()
    return { program: trimmed.slice(0, at).trim(), ...(machine && { machine }) }
  }
  return { program: trimmed }
}

/** A runtime with its machine, for wherever it stands alone. The name that a person gave the machine says more than its host name. */
export function runtimeDisplayLabel({ name, custom_name }: Named): string {
  const machine = custom_name?.trim()
  if (!machine) return name
  const { program } = splitRuntimeName(name)
  return program ? `${program} (${machine})` : machine
}

/** A runtime's own name, without its machine. */
export const runtimeDisplayName = ({ name }: Pick<AgentRuntime, 'name'>): string =>
  splitRuntimeName(name).program || name

/** A runtime in the list of its machine, where only another machine's name adds anything. */
export function runtimeRowLabel(runtime: Named & Pick<AgentRuntime, 'provider'>, machineTitle: string): string {
  const { program, machine } = splitRuntimeName(runtime.name)
  const isMachineKnown = !machine || !machineTitle || runtime.custom_name?.trim() || machine === machineTitle.trim()
  return (isMachineKnown ? program : runtime.name) || runtime.provider || runtime.name
}
